// Plays the demo account's games for the local service, and finds what their player missed.
//   ENGINE=stockfish npx tsx tools/make-own-games.ts --out service/data/own-games.json
// ENGINE names an installed UCI program. All players are engines that look only a few plies ahead. `--problems 40` and
// `--engines 4` are the defaults. Games without a problem are not kept.
import { writeFileSync } from 'node:fs';
import type { OwnGame } from '../service/problems/tactic.ts';
import { readOptions } from './options.ts';
import { findMisses } from './own-games/misses.ts';
import { playOut } from './own-games/play-out.ts';
import { type Engine, runEngines } from './tactics/engine.ts';

const PLAYER = 'demo';
const { out, ...options } = readOptions({ problems: '40', engines: '4' });

const games = new Map<number, OwnGame>();
let next = 0;
const countProblems = () => [...games.values()].reduce((sum, { missed }) => sum + missed.length, 0);

await runEngines(options.engines, playGames);
const inOrder = [...games].sort(([a], [b]) => a - b).map(([, game]) => JSON.stringify(game));
writeFileSync(out, `[\n${inOrder.join(',\n')}\n]\n`);
console.log(`${countProblems()} problems from ${games.size} of ${next} games in ${out}`);

/** Plays and searches games with one engine until there are enough problems. */
async function playGames(engine: Engine): Promise<void> {
  while (countProblems() < Number(options.problems)) {
    const number = next++;
    const game = await playOut(engine, PLAYER, number);
    const missed = await findMisses(engine, game);
    if (missed.length > 0) games.set(number, { ...game, missed });
  }
}

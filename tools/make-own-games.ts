// Plays the demo account's games for the local service, and finds what their player missed.
//   ENGINE=stockfish npx tsx tools/make-own-games.ts --out service/data/own-games.json
// ENGINE names an installed UCI program. All players are engines that look only a few plies ahead. `--problems 40` and
// `--engines 4` are the defaults. Games without a problem are not kept.
import { writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import type { OwnGame } from '../service/problems/tactic.ts';
import { findMisses } from './own-games/misses.ts';
import { playOut } from './own-games/play-out.ts';
import { Engine } from './tactics/engine.ts';

const PLAYER = 'demo';
const { values } = parseArgs({
  options: {
    problems: { type: 'string', default: '40' },
    engines: { type: 'string', default: '4' },
    out: { type: 'string' },
  },
});
const program = process.env.ENGINE;
const { out } = values;
if (!program || !out) throw new Error('Name a UCI program with ENGINE, and a file with --out');

const games = new Map<number, OwnGame>();
let next = 0;
const countProblems = () => [...games.values()].reduce((sum, { missed }) => sum + missed.length, 0);

await Promise.all(Array.from({ length: Number(values.engines) }, playGames));
const inOrder = [...games].sort(([a], [b]) => a - b).map(([, game]) => JSON.stringify(game));
writeFileSync(out, `[\n${inOrder.join(',\n')}\n]\n`);
console.log(`${countProblems()} problems from ${games.size} of ${next} games in ${out}`);

/** Plays and searches games with one engine until there are enough problems. */
async function playGames(): Promise<void> {
  const engine = new Engine(program as string);
  while (countProblems() < Number(values.problems)) {
    const number = next++;
    const game = await playOut(engine, PLAYER, number);
    const missed = await findMisses(engine, game);
    if (missed.length > 0) games.set(number, { ...game, missed });
  }
  engine.close();
}

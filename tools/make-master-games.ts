// Judges every move that a master could have played in his famous games, so that players can guess the one he chose.
//   ENGINE=stockfish npx tsx tools/make-master-games.ts --out service/data/master-games.json
// ENGINE names an installed UCI program. `--games tools/masters/games.pgn`, `--depth 16` and `--engines 4` are the
// defaults. Verdicts that `--out` holds already are kept, unless they are less deep.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import type { MasterGame } from '../service/masters/master-games.ts';
import { INITIAL_FEN } from '../src/chess/board-state.ts';
import { readGames } from './masters/read-games.ts';
import { judgeMoves } from './masters/verdicts.ts';
import { readOptions } from './options.ts';
import { type Engine, runEngines } from './tactics/engine.ts';
import { positionAfter } from './tactics/position.ts';

const { out, ...options } = readOptions({ games: 'tools/masters/games.pgn', depth: '16', engines: '4' });

const depth = Number(options.depth);
const known: MasterGame[] = existsSync(out) ? JSON.parse(readFileSync(out, 'utf8')) : [];
const games = readGames(options.games).map((game): MasterGame => {
  const { judged = [], depth: seen = depth } =
    known.find((other) => other.moves === game.moves && other.colour === game.colour && other.depth >= depth) ?? {};
  return { ...game, judged, depth: seen };
});
const waiting = games.filter(({ judged }) => judged.length === 0);

await runEngines(options.engines, judgeGames);
save();

/** Judges game after game with one engine. Each game is saved at once, so that a run can be stopped. */
async function judgeGames(engine: Engine): Promise<void> {
  for (let game = waiting.shift(); game; game = waiting.shift()) {
    game.judged = await judgeGame(engine, game);
    save();
  }
}

async function judgeGame(engine: Engine, { moves, colour }: MasterGame): Promise<string[]> {
  const played = moves.split(' ');
  const judged: string[] = [];
  for (let ply = colour === 'w' ? 0 : 1; ply < played.length; ply += 2) {
    const fen = positionAfter(INITIAL_FEN, ...played.slice(0, ply)).toFen();
    judged.push(await judgeMoves(engine, fen, played[ply] as string, depth));
  }
  return judged;
}

function save(): void {
  const done = games.filter(({ judged }) => judged.length > 0).map((game) => JSON.stringify(game));
  writeFileSync(out, `[\n${done.join(',\n')}\n]\n`);
  console.log(`${done.length} of ${games.length} games in ${out}`);
}

import { readFileSync } from 'node:fs';
import type { MasterGame } from '../../service/masters/master-games.ts';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import type { PgnGame } from '../../src/chess/pgn/pgn-game.ts';
import { PgnParser } from '../../src/chess/pgn/pgn-parser.ts';
import { positionAfter } from '../tactics/position.ts';

const RESULTS: Record<string, string> = { '1-0': 'w', '0-1': 'b', '1/2-1/2': 'd' };

/** The games of a PGN file. Its tag "Guess" names the side whose moves are guessed, "Title" what a game is known as. */
export function readGames(file: string): Omit<MasterGame, 'judged' | 'depth'>[] {
  const { pgnGames, errorString } = new PgnParser().parsePGN(readFileSync(file, 'utf8'));
  if (errorString) throw new Error(errorString);
  return pgnGames.map(describe);
}

function describe(game: PgnGame): Omit<MasterGame, 'judged' | 'depth'> {
  const tag = (name: string) => game.getTag(name);
  const moves = game.moveList.getLalgArray();
  positionAfter(INITIAL_FEN, ...moves);
  return {
    ...(game.hasTag('Title') && { title: tag('Title') }),
    white: tag('White'),
    black: tag('Black'),
    date: tag('Date'),
    event: tag('Event'),
    site: tag('Site'),
    result: RESULTS[tag('Result')] as string,
    opening: tag('Opening'),
    eco: tag('ECO'),
    colour: tag('Guess'),
    moves: moves.join(' '),
  };
}

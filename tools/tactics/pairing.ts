import { type Opening, readOpenings } from '../../service/masters/opening-book.ts';
import type { SourceGame } from '../../service/problems/tactics.ts';
import { type Random, randomFrom } from '../random.ts';

/** How a game begins and who plays it. */
export interface Pairing {
  opening: Opening;
  /** How many plies White and Black look ahead. */
  sights: number[];
  /** Makes the players' choices. */
  random: Random;
}

const openings = readOpenings();

/** All of it follows from the game's number, as long as the list of openings stays as it is. */
export function pairingOf(game: number): Pairing {
  const random = randomFrom(game);
  const opening = openings[Math.floor(random() * openings.length)] as Opening;
  return { opening, sights: [3 + Math.floor(random() * 4), 3 + Math.floor(random() * 4)], random };
}

/** What solvers are told about a game. */
export function describeGame(game: number): SourceGame {
  const { opening, sights } = pairingOf(game);
  const [white = '', black = ''] = sights.map((sight) => `Engine ${sight}-ply`);
  return { game, white, black, opening: opening.name, eco: opening.eco };
}

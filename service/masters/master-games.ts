import { readFileSync } from 'node:fs';
import type { ExplorerGame } from '../explorer/games.ts';

/** A game, with an engine's verdicts on everything that one side could have played. */
export interface MasterGame extends Pick<ExplorerGame, 'white' | 'black' | 'date' | 'event' | 'site' | 'result'> {
  /** The name of the game, if it has one. */
  title?: string;
  /** With a colon between its parts. */
  opening: string;
  eco: string;
  /** The side whose moves are guessed: "w" or "b". */
  colour: string;
  /** Where the game begins, if that isn't the initial position. */
  fen?: string;
  /** All moves, in long algebraic form. */
  moves: string;
  /**
   * For each move of the guessed side, one line for every legal move, the best first, with a comma between them. A line
   * begins with its verdict from the mover's side: "31 e2e4 e7e5 g1f3,28 d2d4 d7d5,#-3 f2f3 e7e5".
   */
  judged: string[];
  /** The engine's search depth. 0 until an engine has judged the game. */
  depth: number;
  /** The book whose author has brought the game along. Undefined for the masters' games. */
  bookId?: number;
}

/** How a game ended, for readers. */
export const RESULTS: Record<string, string> = { w: '1-0', b: '0-1', d: '½-½' };

export function readMasterGames(): MasterGame[] {
  return JSON.parse(readFileSync(new URL('../data/master-games.json', import.meta.url), 'utf8'));
}

import { BACK_RANK, BLACK, COLOUR_UNSET, type Colour, MATERIAL_VALUES, PAWN, QUEEN, WHITE } from './piece.ts';
import type { Position } from './rules/position.ts';
import { EMPTY } from './rules/squares.ts';

/** Which men are counted: by default all. */
export interface MaterialOptions {
  excludePawns?: boolean;
  colour?: Colour;
}

/** How far a game has come. A stage begins at the first position whose score is above 1. */
export interface GameStageScores {
  middlegameScore: number;
  endgameScore: number;
}

/** The worth of the men, in pawns. */
export function countMaterial(state: Position, { excludePawns, colour = COLOUR_UNSET }: MaterialOptions): number {
  return state
    .getPieces(-1, colour)
    .filter(({ pieceType }) => !(excludePawns && pieceType === PAWN))
    .reduce((sum, { pieceType }) => sum + (MATERIAL_VALUES[pieceType] as number), 0);
}

/** How many pawns' worth White is ahead. */
export function materialBalance(state: Position, excludePawns: boolean): number {
  return countMaterial(state, { excludePawns, colour: WHITE }) - countMaterial(state, { excludePawns, colour: BLACK });
}

/** Of the men in `other`, how many stand on the same square in `state`, and how many don't. */
export function countDifferences(state: Position, other: Position): { same: number; different: number } {
  const counts = { same: 0, different: 0 };
  for (const [square, code] of other.squares.entries()) {
    if (code !== EMPTY) counts[state.squares[square] === code ? 'same' : 'different']++;
  }
  return counts;
}

/** Scores the middlegame by the men that have left their squares of `start`, the endgame by the men that are left. */
export function gameStageScores(state: Position, start: Position): GameStageScores {
  const men = state.getPieces();
  const atHome = men.filter(({ row, colour }) => row === BACK_RANK[colour]).length;
  const officers = men.filter(({ pieceType }) => pieceType !== PAWN);
  const hasQueens = officers.some(({ pieceType }) => pieceType === QUEEN);
  return {
    middlegameScore: 1 - atHome / 16 + (1 - countDifferences(state, start).same / 32),
    endgameScore: scarcityScore(state) + (officers.length <= 6 ? 0.25 : 0) + (hasQueens ? 0 : 0.15),
  };
}

function scarcityScore(state: Position): number {
  const officersOf = (colour: Colour) => countMaterial(state, { excludePawns: true, colour });
  const stronger = Math.max(officersOf(WHITE), officersOf(BLACK));
  if (stronger < 6) return 0.9;
  if (stronger < 10) return 0.8;
  return stronger < 14 ? 0.7 : 0;
}

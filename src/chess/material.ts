import { BACK_RANK, BLACK, COLOUR_UNSET, type Colour, MATERIAL_VALUES, PAWN, QUEEN, WHITE } from './piece.ts';
import type { Position } from './rules/position.ts';
import { colourOf, EMPTY, END, typeOf } from './rules/squares.ts';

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
  let sum = 0;
  // Reads the squares themselves: the service counts the men after each move of very many games.
  for (const code of state.squares) {
    if (code === EMPTY || (excludePawns && typeOf(code) === PAWN)) continue;
    if (colour === COLOUR_UNSET || colourOf(code) === colour) sum += MATERIAL_VALUES[typeOf(code)] as number;
  }
  return sum;
}

/** How many pawns' worth White is ahead. */
export function materialBalance(state: Position, excludePawns: boolean): number {
  return countMaterial(state, { excludePawns, colour: WHITE }) - countMaterial(state, { excludePawns, colour: BLACK });
}

/** Of the men in `other`, how many stand on the same square in `state`, and how many don't. */
export function countDifferences(state: Position, other: Position): { same: number; different: number } {
  let [same, different] = [0, 0];
  for (let square = 0; square < END; square++) {
    const code = other.squares[square];
    if (code === EMPTY) continue;
    if (state.squares[square] === code) same++;
    else different++;
  }
  return { same, different };
}

/** Scores the middlegame by the men that have left their squares of `start`, the endgame by the men that are left. */
export function gameStageScores(state: Position, start: Position): GameStageScores {
  let [atHome, officers, queens] = [0, 0, 0];
  const worth = [0, 0];
  for (let square = 0; square < END; square++) {
    const code = state.squares[square] as number;
    if (code === EMPTY) continue;
    const [type, colour] = [typeOf(code), colourOf(code)];
    if ((square & 7) === BACK_RANK[colour]) atHome++;
    if (type === PAWN) continue;
    officers++;
    if (type === QUEEN) queens++;
    worth[colour] = (worth[colour] as number) + (MATERIAL_VALUES[type] as number);
  }
  return {
    middlegameScore: 1 - atHome / 16 + (1 - countDifferences(state, start).same / 32),
    endgameScore: scarcityScore(Math.max(...worth)) + (officers <= 6 ? 0.25 : 0) + (queens > 0 ? 0 : 0.15),
  };
}

/** `stronger` is what the pieces of the stronger side are worth, without its pawns. */
function scarcityScore(stronger: number): number {
  if (stronger < 6) return 0.9;
  if (stronger < 10) return 0.8;
  return stronger < 14 ? 0.7 : 0;
}

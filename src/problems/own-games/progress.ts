import type { BoardState } from '../../chess/board-state.ts';
import type { AnalysedLine } from '../../chess/engine-lines.ts';
import { Move } from '../../chess/move.ts';
import { WHITE } from '../../chess/piece.ts';

/** Whether a problem is solved. "perhaps" means: solved, unless the user's next move is the only good one. */
type Progress = 'solved' | 'perhaps' | 'unsolved';

/** The beginning of a problem, to measure progress against. */
export interface Beginning {
  /** White's lead in material without the pawns, in pawns. */
  officers: number;
  /** Whether the best move led to a mate. */
  isMate: boolean;
}

/**
 * Tells whether a good move has solved the problem. `before` is the position before the move, and `line` begins with
 * it. A problem is solved when the advantage that the engine promises is on the board.
 */
export function progressOf(before: BoardState, line: AnalysedLine, beginning: Beginning): Progress {
  const side = before.toMove === WHITE ? 1 : -1;
  const positions = positionsOf(before, line.pv);
  const afterMove = positions[0] as BoardState;
  const afterReply = positions[1] ?? afterMove;
  const atEnd = positions.at(-1) as BoardState;

  // All in pawns, for the side of the user.
  const lead = side * afterReply.getMaterialBalance();
  const officers = side * afterReply.getMaterialBalanceNoPawns();
  const gained = officers - side * beginning.officers;
  /** The officers that the rest of the line wins or loses. */
  const toCome = Math.abs(officers - side * atEnd.getMaterialBalanceNoPawns());
  if (positions.length < 2 || isOver(afterReply)) return 'solved';
  if (line.isMate) {
    const isBare = afterMove.getMaterialCount({ excludePawns: true, colour: afterMove.toMove }) === 0;
    if (line.score > 3 && isBare && gained >= 2) return 'solved';
    const isWon = gained > 4 || (lead >= 4 && toCome <= 2);
    return isWon && !beginning.isMate ? 'perhaps' : 'unsolved';
  }

  const value = line.score / 100;
  const size = Math.abs(value);
  const margin = size < 2.5 ? 0.85 : size < 4 ? 1.65 : 1.85;
  const isReached =
    Math.abs(lead - value) < margin || // the board shows what the engine promises
    (toCome === 0 && (size < 1.5 || Math.abs(officers - value) < 0.7)) ||
    (toCome <= 1 && (size < 1 || (officers >= 2 && gained >= 2))) ||
    (toCome <= 2 && lead >= 4);
  return isReached ? 'perhaps' : 'unsolved';
}

/** Whether only the first of the engine's lines is good, so that the user has to find it. */
export function isOnlyMove([first, second]: readonly AnalysedLine[]): boolean {
  if (!first || !second || first.isMate) return false;
  return second.isMate || (first.score - second.score > 200 && second.score < 265);
}

/** The positions after each move of a line. */
export function positionsOf(start: BoardState, line: readonly string[]): BoardState[] {
  const positions: BoardState[] = [];
  let state = start;
  for (const lalg of line) {
    const move = Move.createFromLalg(lalg);
    if (!state.canMove(move)) break;
    state = state.getStateAfterMove(move);
    positions.push(state);
  }
  return positions;
}

const isOver = (state: BoardState) => state.isCheckmate() || state.isStalemate();

import { BoardState } from '../../chess/board-state.ts';
import type { Move } from '../../chess/move.ts';
import type { NotationStyle } from '../../chess/notation/column-names.ts';
import { describeMoves, describePosition } from '../../chess/notation/description.ts';
import { fill, html } from '../../foundation/markup.ts';

/** To listen to more moves than these takes as long as to all pieces. */
const MAX_MOVES = 16;

/**
 * Announces changes of a board to screen readers: the moves that are new since the last announcement, or the last move if
 * some were only taken back, or the piece that was put on the board or removed. All pieces are announced only for another
 * game, or far from the last position. The description always lists them.
 */
export class BoardNews {
  /** Set this when a move is added to the game. Without one, the first position on a page isn't announced. */
  hasNewMove = false;
  /** The positions of the game up to the one that was announced last. */
  private _told: readonly string[] | undefined;
  private _pieces: readonly string[] = [];

  /** Writes the description into its live region. `moves` have led to the position from the start of the game. */
  tell(region: Element, state: BoardState, moves: readonly Move[], style: NotationStyle): void {
    const line = [...moves.map((move) => move.toPositionKey()), state.toPositionKey()];
    const told = this._told ?? (this.hasNewMove ? [BoardState.getInitialBoardState().toPositionKey()] : line);
    this._told = line;
    const isNew = line.at(-1) !== told.at(-1);
    const news = isNew ? newMoves(moves, line, told) : [];
    // Of another game, the last move is enough beside the pieces.
    const last = moves.slice(-1);
    const played = isNew && (news || last.length > 0) && describeMoves(news ?? last, state.toMove, style);
    const placed = region.closest('[setup-mode]') && this._changedOn(state, style);
    const text = placed || played;
    const silent = (news || placed) && html` aria-live="off"`;
    fill(region, html`${text && html`<p>${text}</p>`}<div${silent}>${describePosition(state, style)}</div>`);
  }

  /** The piece that the user has placed, moved or removed while setting up a position; undefined if more has changed. */
  private _changedOn(state: BoardState, style: NotationStyle): string | undefined {
    const before = this._pieces;
    this._pieces = state.getPieces().map((piece) => piece.getAccessibleText(style));
    const placed = this._pieces.filter((piece) => !before.includes(piece));
    const gone = before.filter((piece) => !this._pieces.includes(piece));
    if (placed.length + gone.length === 1) return placed[0] ?? `−${gone[0]}`;
    return placed.length === 1 && gone.length <= 2 ? placed[0] : undefined;
  }
}

/**
 * The moves to announce after steps in the same game. `line` has the positions of the game now, `told` those that were
 * announced. Undefined for another game, or far from the last position.
 */
function newMoves(
  moves: readonly Move[],
  line: readonly string[],
  told: readonly string[],
): readonly Move[] | undefined {
  // The solution of a problem may begin earlier in the game than the problem.
  const start = Math.max(line.indexOf(told[0] as string), 0);
  let split = start;
  while (split < line.length && line[split] === told[split - start]) split++;
  const taken = told.length - (split - start);
  const added = line.length - split;
  if (split === start || Math.min(moves.length, taken + added) > MAX_MOVES) return undefined;
  if (added === 0) return moves.slice(-1);
  // After a jump to another opening, its last moves alone would sound like an answer to the move before.
  const isOtherLine = taken > 1 && moves.length <= MAX_MOVES;
  return isOtherLine ? moves : moves.slice(split - 1);
}

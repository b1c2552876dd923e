import type { BoardState } from '../chess/board-state.ts';
import type { Move } from '../chess/move.ts';
import type { PlayerEvent, Square } from './contracts.ts';
import type { DisplayPiece } from './view/display-piece.ts';

/** A move that the player proposes. `e` is the pointer event; a typed move has none. */
export interface ProposedMove {
  move: Move;
  piece: DisplayPiece;
  e?: PlayerEvent | undefined;
}

/**
 * The events of a board's hub. Listeners can return false to refuse "beforeConfirm", "beforeLegalMoveMade",
 * "pieceMoved", "squareClicked", "moveListNavigate" and "moveListMoveClicked". `chess-board.ts` adds
 * "launchMobileAnalysisBoard", whose detail holds elements.
 */
export interface BoardEvents {
  toMoveUpdated: { boardState: BoardState };
  /** Fired before the player is asked to confirm a move. */
  beforeConfirm: { move: Move };
  beforeLegalMoveMade: { move: Move };
  afterLegalMoveMade: { move: Move };
  boardFlipped: undefined;
  resized: { width: number; height: number };
  resizing: { width: number; height: number };
  savedBoardAnnotations: { move: Move };
  pieceMoved: ProposedMove;
  pieceMovedOffBoard: ProposedMove;
  squareClicked: Square;
  squareSelected: Square;
  squareUnselected: Square;
  setupBoard: { fen: string };
  /** Fired when the move list has taken over a newer version of the same game. */
  gameRenewed: undefined;
  glyphsChanged: { glyphs: number[]; move: Move };
  forwardAtEnd: { isMainLine: boolean };
  backwardAtStart: undefined;
  moveListNavigate: { move: Move; action?: 'FORWARD' };
  moveListMoveClicked: { move: Move };
  moveListMoveHoverStart: { move: Move };
  moveListMoveHoverEnd: { move: Move };
  userEvalAdded: { move: Move };
}

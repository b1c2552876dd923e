import type { CopiedMoves } from '../../board/notation/copy-moves.ts';
import type { MoveListDisplay } from '../../board/notation/move-list.ts';
import type { ChessBoard } from '../../board/view/chess-board.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { Page } from '../../shell/frame/page.ts';

/** Where the moves come from, and the board beside whose comments they go. */
interface Boards {
  board: ChessBoard;
  moveList: MoveListDisplay;
  parentBoard: ChessBoard | null;
}

/** What takes the moves: the comments panel of a screen. */
interface CommentHolder {
  copyPGNToComment(moves: string, fen: string, flip?: string): void;
}

const MOVE = '[data-move-id]';

/** What each button copies, by its id. */
const COPIES: Record<string, (list: MoveListDisplay) => CopiedMoves> = {
  copyToComment: (list) => list.copyMovesFromHtml(list.innerHTML),
  copyCurrentMoveToComment: (list) => {
    const cursor = list.moveList.getCurrentMove();
    return cursor.prev ? list.copyMovesToPGN(cursor.prev, cursor) : {};
  },
  copySelectionToComment: (list) => list.copyMovesFromHtml(selectedMoves(list)),
};

/** Lets the page's buttons copy moves into the comment that the user writes, until `life` ends. */
export function listenToCopyButtons(boards: Boards, life: AbortSignal): void {
  const taps = new EventDelegator();
  for (const [id, copy] of Object.entries(COPIES)) {
    taps.delegate(document.body, 'tap', `#${id}`, () => {
      Page.closeDrawer();
      boards.board.saveBoardAnnotations();
      const { moveListPGN, fen = '', flip } = copy(boards.moveList);
      const holder = boards.parentBoard?.getCommentHolder() as CommentHolder | undefined;
      if (moveListPGN) holder?.copyPGNToComment(moveListPGN, fen, flip);
    });
  }
  onEnd(life, () => taps.destroy());
}

/** The markup of the list's moves that are selected, or of the one in which the selection lies. */
function selectedMoves(list: MoveListDisplay): string {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  if (!range?.intersectsNode(list)) return '';
  const place = range.commonAncestorContainer;
  if (place instanceof Element && place.querySelector(MOVE)) {
    return new XMLSerializer().serializeToString(range.cloneContents());
  }
  const move = [place.parentElement, place.parentElement?.parentElement].find((node) => node?.matches(MOVE));
  return (move?.cloneNode() as Element | undefined)?.outerHTML ?? '';
}

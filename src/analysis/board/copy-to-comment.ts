import type { CommentsPanel } from '../../board/comments/comments-panel.ts';
import type { CopiedMoves } from '../../board/notation/copy-moves.ts';
import type { MoveListDisplay } from '../../board/notation/move-list.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { Page } from '../../shell/frame/page.ts';
import type { AnalysisBoard } from './analysis-board.ts';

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

/** Lets the page's buttons copy moves into the comments of the parent board, until `life` ends. */
export function listenToCopyButtons(screen: AnalysisBoard, life: AbortSignal): void {
  const taps = new EventDelegator(life);
  for (const [id, copy] of Object.entries(COPIES)) {
    taps.delegate(document.body, 'tap', `#${id}`, () => {
      Page.closeDrawer();
      screen.board.saveBoardAnnotations();
      const { moveListPGN, fen = '', flip } = copy(screen.moveList);
      const comments = screen.parentBoard?.getCommentHolder() as CommentsPanel | undefined;
      if (moveListPGN) comments?.copyPGNToComment(moveListPGN, fen, flip);
    });
  }
}

/** The markup of the selected moves in the list, or of the move that contains the selection. */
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

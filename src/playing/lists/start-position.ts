import '../../board/view/fen-board.ts';
import { BoardState } from '../../chess/board-state.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import type { Seek } from '../xmpp/events.ts';

/** The style classes of all small boards in online play. */
export const SMALL_BOARD = 'ov-board-style-gradient ov-board-style-blue-gradient ov-piece-style-merida-gradient';

/** The width of the board for a start position. */
export const START_BOARD_PX = 125;

/** A challenge's own start position. Undefined if it has none, or an invalid one: any user can write this text. */
export function startPositionOf({ seek_pos: fen }: Seek): string | undefined {
  return fen && BoardState.parseFen(fen).state ? fen : undefined;
}

/** A small board with a start position; undefined for the initial position. */
export function startBoard(fen: string | undefined): Markup | undefined {
  return fen
    ? html`<fen-board fen="${fen}" boardSize="${START_BOARD_PX}px" class="${SMALL_BOARD}"></fen-board>`
    : undefined;
}

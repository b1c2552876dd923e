import '../../board/view/fen-board.ts';
import { BoardState } from '../../chess/board-state.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import type { Seek } from '../xmpp/events.ts';

/** The look of all small boards of online play. */
export const SMALL_BOARD = 'ov-board-style-gradient ov-board-style-blue-gradient ov-piece-style-merida-gradient';

/** How wide the board of a start position is, in pixels. */
export const START_BOARD_SIZE = 125;

/** The position of its own that a challenge starts from. Anybody can write what stands there, so only a real one counts. */
export function startPositionOf({ seek_pos: fen }: Seek): string | undefined {
  return fen && BoardState.parseFen(fen).state ? fen : undefined;
}

/** Shows where a challenge starts; nothing for the usual position. */
export function startBoard(fen: string | undefined): Markup | undefined {
  return fen
    ? html`<fen-board fen="${fen}" boardSize="${START_BOARD_SIZE}px" class="${SMALL_BOARD}"></fen-board>`
    : undefined;
}

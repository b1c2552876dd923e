import type { BoardState } from '../../../chess/board-state.ts';
import { translate } from '../../../foundation/i18n/translate.ts';

/** How a game has ended in which nobody plays on. */
export function describeEnd(position: BoardState): string {
  if (position.isCheckmate()) return translate('Mate');
  return position.isStalemate() ? translate('Stalemate') : translate('Draw');
}

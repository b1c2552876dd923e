import type { BoardState } from '../../../chess/board-state.ts';
import { translate } from '../../../foundation/i18n/translate.ts';

/** Describes how a game has ended. Without mate and stalemate, it is a draw. */
export function describeEnd(position: BoardState): string {
  if (position.isCheckmate()) return translate('Mate');
  return position.isStalemate() ? translate('Stalemate') : translate('Draw');
}

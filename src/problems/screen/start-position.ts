import { BoardState } from '../../chess/board-state.ts';
import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';

/** The endgame tables cover up to this many men, with the kings. */
const MAX_PIECES = 7;

/**
 * Returns a start position as the service expects it. If it can't be used, tells the user why and returns undefined.
 */
export function checkStartPosition(fen: string): string | undefined {
  const { state, error } = BoardState.parseFen(fen);
  if (!state) {
    DialogElement.showError(html`${error}`, translate('Error loading tactic'));
    return undefined;
  }
  const count = state.getPieces().length;
  if (count <= MAX_PIECES) return state.toFen();
  const text = translateSub(
    'Only endgames with up to {MAX_PIECES} are supported, but your position has {NUM_PIECES}.',
    {
      MAX_PIECES,
      NUM_PIECES: count,
    },
  );
  DialogElement.showError(text, translate('Too many pieces'));
  return undefined;
}

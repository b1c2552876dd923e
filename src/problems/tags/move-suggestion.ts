/*
 * Opens a form for a single move and adds the tag with the typed text as its suggested move. The
 * category decides the title and the first part of the help; everything else is the same for both
 * kinds. Submitting the form and tapping the button run the same handler, which adds the tag and
 * then closes both dialogs.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import type { OpenDialog } from '../../ui/notices/dialog-config.ts';
import { cancelButton } from '../../ui/notices/stock-dialogs.ts';
import { openDialog, type TagContext } from './tag-dialog.ts';
import { EXTRA_MOVE } from './tag-list.ts';

/** Asks for the move that the solution should have. `origin` is the dialog from which this one opens. */
export function suggestMove({ add, life }: TagContext, category: number, origin: DialogElement): void {
  const isExtra = category === EXTRA_MOVE;
  const submit = ({ dialog }: { dialog: OpenDialog }) => {
    // A field that is missing from the form's data counts as an empty text, not as "undefined".
    add(category, { suggMove: String(dialog.getFormJSON().suggMove ?? '') });
    // Must come before closing this dialog, which shows its origin again unless that has been
    // closed.
    origin.close();
    dialog.close();
  };
  const what = isExtra
    ? translate('Enter only the first extra move after the end of the solution.')
    : translate('Enter the new move of the opponent, with the number of the move that it replaces.');
  // The notation is the same for both categories, so this half is translated once.
  const how = translate(
    'Write it with its number, English piece letters (Q, R, B, N, K) and no blanks: 3.Nf7, or 3...Bxf3 for Black. Write captures in full, like Rxf3.',
  );
  const field = {
    type: 'TextField',
    name: 'suggMove',
    label: translate('Suggested move'),
    comment: html`${what} ${how}`,
    literal: true,
    autoComplete: false,
    inputClasses: 'ov-initial-focus-target',
  };
  openDialog(
    {
      title: isExtra ? translate('Enter extra move suggestion') : translate('Enter Different Opponent Move Suggestion'),
      formJson: { children: [field] },
      submitCallback: submit,
      buttons: [{ label: translate('Add tag'), raised: true, accent: true, action: submit }, cancelButton()],
    },
    life,
    origin,
  );
}

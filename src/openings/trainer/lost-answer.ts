import { translate } from '../../foundation/i18n/translate.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';

let dialog: DialogElement | undefined;

/** Tells that the service didn't take an answer. One message will do for all that a bad line has lost. */
export function tellOfLostAnswer(): void {
  if (dialog && !dialog.closed) return;
  dialog = DialogElement.showError(
    translate(
      'Error updating move status to server. We suggest you check you network connection and reload the page before continuing.',
    ),
    translate('Error updating move'),
  );
}

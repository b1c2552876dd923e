import { translate } from '../../foundation/i18n/translate.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';

let dialog: DialogElement | undefined;

/** Shows that the service hasn't stored an answer. One dialog is enough for all answers lost by a bad connection. */
export function tellOfLostAnswer(): void {
  if (dialog && !dialog.closed) return;
  dialog = DialogElement.showError(
    translate(
      'Error updating move status to server. We suggest you check you network connection and reload the page before continuing.',
    ),
    translate('Error updating move'),
  );
}

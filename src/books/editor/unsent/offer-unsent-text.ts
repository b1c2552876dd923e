import { translate } from '../../../foundation/i18n/translate.ts';
import { html } from '../../../foundation/markup.ts';
import { DialogElement } from '../../../ui/notices/dialog.ts';
import type { OpenDialog } from '../../../ui/notices/dialog-config.ts';
import { mainButton } from '../../../ui/notices/stock-dialogs.ts';

/**
 * Offers authors their latest text if the book can't take it any more. `done` is called when they have copied or
 * discarded it. If they only close the dialog, they are asked again.
 */
export function offerUnsentText(words: string, done: () => void): DialogElement {
  const end = (dialog: OpenDialog) => {
    done();
    dialog.close();
  };
  const copy = ({ dialog }: { dialog: OpenDialog }) => {
    dialog.querySelector('textarea')?.select();
    // Unlike `navigator.clipboard`, this also works on a page without TLS. If it is refused, the user can copy the
    // selected text by hand.
    if (document.execCommand('copy')) end(dialog);
  };
  const title = translate('Your latest text could not be saved');
  return DialogElement.showChoices(
    html`<p>${translate("The book can't take it any more. Copy it if you still need it.")}</p>
      <textarea class="ov-unsent-words" aria-label="${title}" readonly rows="8">${words}</textarea>`,
    title,
    [
      { label: translate('Discard'), raised: true, action: ({ dialog }) => end(dialog) },
      mainButton(translate('Copy'), copy),
    ],
  );
}

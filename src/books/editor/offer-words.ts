import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import type { OpenDialog } from '../../ui/notices/dialog-config.ts';
import { mainButton } from '../../ui/notices/stock-dialogs.ts';

/**
 * Gives an author what he has written back, when his book can't take it any more. `done` is called once he has it, or
 * doesn't want it: who only closes the dialog is asked again.
 */
export function offerWords(words: string, done: () => void): void {
  const end = (dialog: OpenDialog) => {
    done();
    dialog.close();
  };
  const copy = ({ dialog }: { dialog: OpenDialog }) => {
    dialog.querySelector('textarea')?.select();
    // Unlike the newer way, it works also on a page without TLS. Where it is refused, the selected text can be copied by hand.
    if (document.execCommand('copy')) end(dialog);
  };
  const title = translate('Your latest text could not be saved');
  DialogElement.showChoices(
    html`<p>${translate("The book can't take it any more. Copy it if you still need it.")}</p>
      <textarea class="ov-unsent-words" aria-label="${title}" readonly rows="8">${words}</textarea>`,
    title,
    [
      { label: translate('Discard'), raised: true, action: ({ dialog }) => end(dialog) },
      mainButton(translate('Copy'), copy),
    ],
  );
}

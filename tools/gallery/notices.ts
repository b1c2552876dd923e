import { html } from '../../src/foundation/markup.ts';
import { ButtonElement } from '../../src/ui/controls/button.ts';
import { DialogElement } from '../../src/ui/notices/dialog.ts';
import { Snackbar, snackbar } from '../../src/ui/notices/snackbar.ts';
import { colours, sections } from './controls.ts';
import { addSection } from './section.ts';

const openers: Record<string, () => unknown> = {
  Information: () => DialogElement.showInfo('Your settings are saved.', 'Saved'),
  Error: () => DialogElement.showError('The service cannot be reached.', 'No connection'),
  Question: () => DialogElement.showConfirm('Delete this repertoire?', 'Delete', () => {}),
  Text: () => DialogElement.showTextInput({ title: 'New set', inputName: 'set', inputLabel: 'Name' }),
  Form: () =>
    DialogElement.create({
      title: 'Start solving',
      formJson: { children: sections.flatMap(([, children]) => children) },
      buttons: [
        { label: 'Difficulty', choices: colours },
        { label: 'Start', raised: true, accent: true, action: ({ dialog }) => dialog.close() },
      ],
    }),
  Notice: () => snackbar.showToast('Setting saved'),
  'Notice with action': () =>
    snackbar.showSnackBar('Repertoire deleted', {
      actionText: 'Undo',
      actionHandler: () => snackbar.showToast('Repertoire is back'),
      timeout: Snackbar.ERROR_TIMEOUT,
    }),
};

/** Shows a button for each kind of dialog and notice. */
export function show(page: Element): void {
  const buttons = Object.keys(openers).map((label) => ButtonElement.create({ label, raised: true }));
  const section = addSection(page, 'Dialogs and notices', html`<div class="row">${buttons}</div>`);
  section.addEventListener('tap', ({ target }) => {
    openers[(target as Element).closest('button')?.textContent ?? '']?.();
  });
}

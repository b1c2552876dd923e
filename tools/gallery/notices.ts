/*
 * Offers a button for each dialog and notice, and opens them from a single listener on their
 * section. The text of a button is also its key in the table of openers, so a new entry there is
 * enough to get a working button. Answers to the text dialog are collected in a list below the
 * row.
 */
import { html, htmlToFragment } from '../../src/foundation/markup.ts';
import { ButtonElement } from '../../src/ui/controls/button.ts';
import { hintIcon } from '../../src/ui/controls/hint-icon.ts';
import { DialogElement } from '../../src/ui/notices/dialog.ts';
import { Snackbar, snackbar } from '../../src/ui/notices/snackbar.ts';
import { colours, sections } from './controls.ts';
import { addSection } from './section.ts';

/**
 * The values are functions, so a dialog is built anew at each tap and none opens while the module
 * loads.
 */
const openers: Record<string, () => unknown> = {
  Information: () => DialogElement.showInfo('Your settings are saved.', 'Saved'),
  Error: () => DialogElement.showError('The service cannot be reached.', 'No connection'),
  Question: () => DialogElement.showConfirm('Delete this repertoire?', 'Delete', () => {}),
  Text: () =>
    DialogElement.showTextInput({ title: 'New set', inputName: 'set', inputLabel: 'Name', okCallback: noteAnswer }),
  // Joins the children of the sections from the controls page into one long form and drops their
  // titles. 'Difficulty' has choices where 'Start' has an action.
  Form: () =>
    DialogElement.create({
      title: 'Start solving',
      formJson: { children: sections.flatMap(([, children]) => children) },
      buttons: [
        { label: 'Difficulty', choices: colours },
        { label: 'Start', raised: true, accent: true, action: ({ dialog }) => dialog.close() },
      ],
    }),
  'Long texts': () =>
    DialogElement.showChoices(
      'Donaudampfschifffahrtsgesellschaftsschachmeisterschaftsrepertoire. '.repeat(20),
      'Alle Kommentare dieses Eröffnungsrepertoires unwiderruflich löschen',
      ['Abbrechen', 'Nur die Kommentare dieser Variante und aller ihrer Untervarianten löschen'].map((label, i) => ({
        label,
        raised: true,
        accent: i === 1,
        action: ({ dialog }) => dialog.close(),
      })),
    ),
  'No buttons': () => DialogElement.create({ title: 'Please wait', content: 'The games are being read.' }),
  Notice: () => snackbar.showToast('Setting saved'),
  'Notice with action': () =>
    snackbar.showSnackBar('Repertoire deleted', {
      actionText: 'Undo',
      actionHandler: () => snackbar.showToast('Repertoire is back'),
      timeout: Snackbar.ERROR_TIMEOUT,
    }),
};

/**
 * The key `set` has to equal the `inputName` of the 'Text' opener. A missing answer adds an empty
 * item. The list is searched in the document because the callback is given the dialog and not the
 * page.
 */
function noteAnswer(dialog: DialogElement): void {
  document
    .querySelector('.gallery-answers')
    ?.append(htmlToFragment(html`<li>${String(dialog.getFormJSON().set ?? '')}</li>`));
}

/** Shows a button for each kind of dialog and notice. */
export function show(page: Element): void {
  const buttons = Object.keys(openers).map((label) => ButtonElement.create({ label, raised: true }));
  const section = addSection(
    page,
    'Dialogs and notices',
    html`<div class="row">${buttons}${hintIcon('A finger that rests here reads this.', '')}</div><ul class="gallery-answers"></ul>`,
  );
  // A tap may land on an element inside a button, so `closest` climbs to the button itself.
  // Outside a button the key is the empty string, which has no opener, and nothing happens.
  section.addEventListener('tap', ({ target }) => {
    openers[(target as Element).closest('button')?.textContent ?? '']?.();
  });
}

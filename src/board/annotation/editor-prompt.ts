import { translate } from '../../foundation/i18n/translate.ts';
import type { TextFieldElement } from '../../ui/controls/text-field.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { cancelButton, mainButton } from '../../ui/notices/stock-dialogs.ts';
import { webAddress } from './web-address.ts';

/** One text field of a prompt. */
export interface PromptField {
  name: string;
  label: string;
  value?: string;
  /** Whether the text is required, and must be a web address. */
  isAddress?: boolean;
}

type Answers = Record<string, string>;

const COMPLAINT_MS = 1500;
const LEAVING_MS = 500;

/** Opens a dialog that asks for a few texts. Escape, a tap outside it or tabbing out of it cancels it. */
export function openPrompt(title: string, fields: PromptField[], use: (answers: Answers) => void): void {
  const life = new AbortController();
  const submit = () => {
    const answers = read(dialog, fields);
    if (!answers) return;
    dialog.close();
    use(answers);
  };
  const dialog = DialogElement.create({
    title,
    dialogClass: 'ov-editor-prompt',
    onlyOne: true,
    modal: false,
    formJson: { children: fields.map(textField) },
    buttons: [cancelButton(), mainButton(translate('Ok'), submit)],
    closeCallback: () => life.abort(),
  });
  followUser(dialog, life.signal);
}

function textField({ name, label, value, isAddress }: PromptField) {
  const address = isAddress && {
    literal: true,
    helperClass: 'ov-editor-prompt-complaint',
    inputClasses: 'ov-initial-focus-target',
  };
  return { type: 'TextField', name, label, value: value ?? '', autoComplete: false, ...address };
}

function followUser(dialog: DialogElement, signal: AbortSignal): void {
  const closeUnlessInside = (node: EventTarget | null) => {
    if (!dialog.contains(node as Node | null)) dialog.close();
  };
  const pressed = (event: KeyboardEvent) => {
    if (event.key === 'Tab') setTimeout(() => closeUnlessInside(document.activeElement), LEAVING_MS);
  };
  dialog.addEventListener('keydown', pressed, { signal });
  document.addEventListener('pointerdown', ({ target }) => closeUnlessInside(target), { signal, capture: true });
}

/** The answers by the names of their fields. Undefined if one is invalid: its field then shows why. */
function read(dialog: DialogElement, fields: PromptField[]): Answers | undefined {
  const controls = dialog.querySelectorAll<TextFieldElement>('text-field');
  const answers: Answers = {};
  for (const [i, { name, isAddress }] of fields.entries()) {
    const control = controls[i] as TextFieldElement;
    const text = control.value?.trim() ?? '';
    const answer = isAddress ? webAddress(text) : text;
    if (answer === undefined) {
      control.setHelperText(text ? translate('Not a web address') : translate('Required field'));
      setTimeout(() => control.setHelperText('', true), COMPLAINT_MS);
      return undefined;
    }
    answers[name] = answer;
  }
  return answers;
}

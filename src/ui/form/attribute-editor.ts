import './attribute-editor.css';
import { writeNumber } from '../../foundation/i18n/number-text.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type MarkupText, trusted } from '../../foundation/markup.ts';
import { DialogElement } from '../notices/dialog.ts';
import type { DialogButton } from '../notices/dialog-config.ts';
import { cancelButton, mainButton } from '../notices/stock-dialogs.ts';
import { readTypedNumber } from '../notices/typed-number.ts';
import type { FormChild } from './form-types.ts';
import type { FormValues } from './form-values.ts';

interface AttributeChoice {
  label: MarkupText;
  value: string | number;
  checked?: boolean;
  selected?: boolean;
}

/** One value to edit. The editor changes this record: it writes a default into `value`, and marks the `choices`. */
export interface Attribute {
  name: string;
  /** "boolean", "checkbox", "radiobox", "select", "textarea" or "number"; anything else is a line of text. */
  type?: string;
  label?: string;
  value?: unknown;
  choices?: AttributeChoice[];
  comment?: MarkupText;
  hint?: string;
  /** For a line of text that a phone's keyboard must not correct, such as a user name. */
  literal?: boolean;
}

interface AttributeEditorConfig {
  attributes: Attribute[];
  /** Values by name, which replace the attributes' own. */
  defaults?: Record<string, unknown>;
  title?: MarkupText;
  classes?: string;
  /** Called with the values. Numbers are texts such as "0.5", empty fields are missing. Return false to stay open. */
  okCallback?: (values: FormValues) => unknown;
  closeCallback?: (dialog: DialogElement) => void;
  /** Adds the panel that `setErrorMessage` fills. */
  useErrorPanel?: boolean;
  /** Buttons between "Cancel" and "Ok". */
  extraActions?: DialogButton[];
}

const ERROR_PANEL = 'ov-attribute-editor-error-panel';
const logger = new Logger('ov-attribute-editor');

/** A dialog for editing a list of named values. It opens when it is created. */
export class AttributeEditor {
  private readonly _dialog: DialogElement;

  constructor(conf: AttributeEditorConfig) {
    const { attributes, defaults, title, classes, closeCallback, extraActions = [] } = conf;
    for (const attribute of attributes) {
      if (defaults && Object.hasOwn(defaults, attribute.name)) attribute.value = defaults[attribute.name];
    }
    const children = attributes.map(controlFor);
    if (conf.useErrorPanel)
      children.push({ type: 'Panel', classes: ERROR_PANEL, ariaRole: 'alert', html: '<div></div>' });
    const ok = mainButton(translate('Ok'), () => this._submit(conf));
    const buttons = [cancelButton(), ...extraActions, ok];
    this._dialog = DialogElement.create({ title, formJson: { children }, closeCallback, buttons }, classes);
  }

  /** Shows why the values were refused. Needs `useErrorPanel`. */
  setErrorMessage(message: MarkupText): void {
    const panel = this._dialog.querySelector(`.${ERROR_PANEL}`);
    if (!panel) return;
    fill(panel, html`<div>${trusted(message)}</div>`);
    panel.scrollIntoView({ block: 'nearest' });
  }

  close(): void {
    this._dialog.close();
  }

  private _submit({ attributes, okCallback }: AttributeEditorConfig): void {
    const values = this._dialog.getFormJSON({ checkboxFalseHandling: true });
    for (const { name, type } of attributes) {
      if (type !== 'number' || values[name] === undefined) continue;
      const number = readTypedNumber(String(values[name]));
      if (number === undefined) return;
      values[name] = String(number);
    }
    logger.debug({ ...values }, 'values'); // a copy, because the callback may change the values
    if (okCallback?.(values) !== false) this.close();
  }
}

function controlFor(attribute: Attribute): FormChild {
  const { type, name, label, value, comment, hint, literal } = attribute;
  switch (type) {
    case 'boolean':
      return { type: 'Toggle', name, label: html`${label}`, checked: Boolean(value), comment, value: 'On' };
    case 'checkbox':
      return { type: 'CheckboxGroup', name, label, choices: markChoices(attribute, 'checked') };
    case 'radiobox':
      return { type: 'RadioGroup', name, label, choices: markChoices(attribute, 'checked') };
    case 'select':
      return { type: 'Select', name, label, choices: markChoices(attribute, 'selected') };
    case 'textarea':
      return { type: 'TextField', fieldType: type, name, label, comment, value: value ?? '' };
    case 'number':
      return { type: 'TextField', fieldType: type, name, label, hint, comment, value: writeNumber(String(value || 0)) };
    default:
      return { type: 'TextField', name, label, hint, comment, literal, value: value ?? '' };
  }
}

/** Marks the choices of the attribute's value, or values. Without a value they keep the marks that they came with. */
function markChoices({ value, choices = [] }: Attribute, mark: 'checked' | 'selected'): AttributeChoice[] {
  if (value === undefined || value === null) return choices;
  const chosen = [value].flat().map(String);
  for (const choice of choices) choice[mark] = chosen.includes(String(choice.value));
  return choices;
}

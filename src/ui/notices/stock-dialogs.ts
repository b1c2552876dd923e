import { ComponentFactory } from '../../foundation/component/factory.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type MarkupText, trusted } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import type { DialogButton, DialogConfig, OpenDialog } from './dialog-config.ts';

export interface TextInputOptions {
  inputLabel?: string;
  inputName: string;
  title?: MarkupText;
  comment?: MarkupText;
  defaultValue?: string;
  maxLength?: number;
  okCallback?(dialog: OpenDialog): void;
}

/** A failure, with "Ok". */
export function error(message: MarkupText, title: MarkupText): DialogConfig {
  return { ...basic(message, title, [okButton()]), classes: 'ov-dialog-error-message' };
}

/** A message with one button. */
export function information(message: MarkupText, title: MarkupText, okLabel?: MarkupText): DialogConfig {
  return { ...basic(message, title, [okButton(okLabel)]), classes: 'ov-dialog-info-message' };
}

/** A message with the caller's buttons. */
export function choices(
  message: MarkupText,
  title: MarkupText,
  buttons: DialogButton[],
  classes: string,
): DialogConfig {
  return { ...basic(message, title, buttons, classes), classes: 'ov-dialog-choices-message' };
}

/** A question. Its dialog closes before `confirm` runs. */
export function confirmation(
  message: MarkupText,
  title: MarkupText,
  confirm: () => void,
  classes: string,
): DialogConfig {
  const yes = mainButton(translate('Confirm'), ({ dialog }) => {
    dialog.close();
    confirm();
  });
  return choices(message, title, [cancelButton(), yes], classes);
}

/** A text field. Its dialog closes after `okCallback` has run. */
export function textInput(options: TextInputOptions): DialogConfig {
  const { inputLabel, inputName, title = '', comment, defaultValue, maxLength, okCallback } = options;
  const field = {
    type: 'TextField',
    name: inputName,
    label: inputLabel,
    comment,
    nameAsId: true,
    value: defaultValue ?? '',
    maxLength,
    inputClasses: 'ov-initial-focus-target',
  };
  const ok = mainButton(translate('Ok'), ({ dialog }) => {
    okCallback?.(dialog);
    dialog.close();
  });
  return basic(
    ComponentFactory.create('ov-form', { children: [field] }),
    title,
    [cancelButton(), ok],
    'ov-dialog-info-message',
  );
}

function basic(message: MarkupText, title: MarkupText, buttons: DialogButton[], wrapperClasses = ''): DialogConfig {
  const messageId = uniqueId();
  return {
    title,
    content: html`<div id="${messageId}" class="${wrapperClasses}">${trusted(message)}</div>`,
    messageId,
    buttons,
  };
}

/** The button that does what its dialog is for. */
export function mainButton(label: MarkupText, action: DialogButton['action']): DialogButton {
  return { label, raised: true, accent: true, action };
}

/** The main button of a dialog without a question: it only closes the dialog. */
export function okButton(label?: MarkupText): DialogButton {
  return mainButton(label || translate('Ok'), ({ dialog }) => dialog.close());
}

/** The button that only closes its dialog. */
export function cancelButton(): DialogButton {
  return { label: translate('Cancel'), raised: true, action: ({ dialog }) => dialog.close() };
}

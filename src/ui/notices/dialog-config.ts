import type { CommonConfig } from '../../foundation/component/base.ts';
import type { FormValues } from '../form/form-values.ts';
import type { DialogButtonLook, DialogLook } from './dialog-markup.ts';

/** The part of a dialog that its owner uses. */
export interface OpenDialog extends HTMLElement {
  /** True once the dialog has been closed. It then fades out and removes itself. */
  readonly closed: boolean;
  /** Closes the dialog. Without `force`, its owner can prevent that. */
  close(force?: boolean): void;
  /** Fades the dialog out; with `addHidden` it also gives up its place. */
  hide(addHidden?: boolean): void;
  /** Brings a hidden dialog back and gives it the focus. A closed one stays closed. */
  show(removeHidden?: boolean): void;
  getFormJSON(options?: { checkboxFalseHandling?: boolean }): FormValues;
}

/** What the action of a dialog's button receives. `value` is set for a select. */
export interface DialogPress {
  dialog: OpenDialog;
  button: DialogButton;
  select?: true;
  value?: string;
}

/**
 * A button of the lowest row. Its action decides whether the dialog closes. While a promise returned by the action is
 * pending, further taps on the button do nothing.
 */
export interface DialogButton extends DialogButtonLook {
  id?: string;
  action?(press: DialogPress): unknown;
}

export interface DialogConfig extends CommonConfig, DialogLook {
  buttons?: (DialogButton | undefined)[];
  /** Closes an open dialog of the same kind first. The first word of `dialogClass` names the kind. */
  onlyOne?: boolean;
  dialogClass?: string;
  /** The id of the text in `content` that a screen reader reads at the opening. Without a title it is the name. */
  messageId?: string;
  /** The title bar drags the dialog unless this is false; never in the Android app. */
  draggable?: boolean;
  /** Hides instead of closing when the user goes back or leaves the view. The owner must show it again. */
  outlivesView?: boolean;
  /** Asked before an ordinary close: false keeps the dialog open. */
  precloseCallback?(dialog: OpenDialog): unknown;
  closeCallback?(dialog: OpenDialog): void;
  submitCallback?: (submission: { dialog: OpenDialog; e: SubmitEvent }) => unknown;
}

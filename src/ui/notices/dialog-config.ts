import type { CommonConfig } from '../../foundation/component/base.ts';
import type { FormValues } from '../form/form-values.ts';
import type { DialogButtonLook, DialogLook } from './dialog-markup.ts';

/** A dialog in the page, as its owner knows it. */
export interface OpenDialog extends HTMLElement {
  /** True once it has been closed; it fades out and leaves the page by itself. */
  readonly closed: boolean;
  /** Closes the dialog, unless its owner objects and `force` is not set. */
  close(force?: boolean): void;
  /** Fades the dialog out; with `addHidden` it also gives up its place. */
  hide(addHidden?: boolean): void;
  /** Brings a hidden dialog back and gives it the focus. A closed one stays closed. */
  show(removeHidden?: boolean): void;
  getFormJSON(options?: { checkboxFalseHandling?: boolean }): FormValues;
}

/** What a button of a dialog tells its action; `value` is that of a choice. */
export interface DialogPress {
  dialog: OpenDialog;
  button: DialogButton;
  select?: true;
  value?: string;
}

/**
 * A button of the lowest row. The action itself decides whether the dialog closes. While a promise that it has returned is
 * open, further taps on the button do nothing.
 */
export interface DialogButton extends DialogButtonLook {
  id?: string;
  action?(press: DialogPress): unknown;
}

/** What a dialog shows, how it behaves, and whom it tells. */
export interface DialogConfig extends CommonConfig, DialogLook {
  buttons?: (DialogButton | undefined)[];
  /** Closes an open dialog of the same kind first. The first word of `dialogClass` names the kind. */
  onlyOne?: boolean;
  dialogClass?: string;
  /** The element in `content` whose text a screen reader tells as the dialog opens. Without a title it is the name. */
  messageId?: string;
  /** The title bar drags the dialog unless this is false; never in the Android app. */
  draggable?: boolean;
  /** Only hides when the user goes back, or leaves the view that it lies over: its owner brings it back. */
  outlivesView?: boolean;
  /** Asked before an ordinary close: false keeps the dialog open. */
  precloseCallback?(dialog: OpenDialog): unknown;
  closeCallback?(dialog: OpenDialog): void;
  submitCallback?: (submission: { dialog: OpenDialog; e: SubmitEvent }) => unknown;
}

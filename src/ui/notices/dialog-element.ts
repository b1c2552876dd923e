import './dialog.css';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { isForWord } from '../../foundation/input/is-for-word.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, type MarkupText } from '../../foundation/markup.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import type { SelectElement } from '../controls/select.ts';
import type { Form } from '../form/form.ts';
import type { FormValues } from '../form/form-values.ts';
import { watchBack } from './back-watch.ts';
import type { DialogButton, DialogConfig, DialogPress } from './dialog-config.ts';
import { DialogFocus } from './dialog-focus.ts';
import { dialogMarkup } from './dialog-markup.ts';
import * as stock from './stock-dialogs.ts';

/** A little longer than the style sheet's fade. */
const REMOVAL_MS = 420;
/** The class of dialogs that the user can drag by the title bar. */
export const DRAGGABLE = 'ov-draggable-dialog';
const logger = new Logger('dialog');

// A dialog is made and shown in one step, so its `create` returns the element and not markup.
const Component = ComponentBase as Omit<typeof ComponentBase, 'create'> &
  (abstract new () => ComponentBase<DialogConfig>);

/** A floating card with a title, a body and buttons. The page behind it waits for an answer. */
export class DialogElement extends Component {
  static override componentName = 'ov-dialog';
  static override classes = 'ov-elev--z24';
  /** True once the dialog has been closed. It then fades out and removes itself. */
  closed = false;
  private _closing = false;
  private _buttons: DialogButton[] = [];
  private readonly _focus = new DialogFocus(this);
  private _back: ReturnType<typeof watchBack> | undefined;

  /** Opens a dialog. Its title, body and buttons are in place at once. */
  static create(conf: DialogConfig, classes?: string): DialogElement {
    const fragment = ComponentFactory.createElement('ov-dialog', { deferConfig: true }, classes);
    const dialog = fragment.firstElementChild as DialogElement;
    document.body.append(dialog);
    dialog.setConfig(conf);
    logger.log('created dialog');
    return dialog;
  }

  static showError(message: MarkupText, title: MarkupText = ''): DialogElement {
    return DialogElement.create(stock.error(message, title));
  }

  static showInfo(message: MarkupText, title: MarkupText = '', classes = '', okLabel?: MarkupText): DialogElement {
    return DialogElement.create(stock.information(message, title, okLabel), classes);
  }

  /** The classes go to the element around the message. */
  static showChoices(
    message: MarkupText,
    title: MarkupText = '',
    buttons: DialogButton[] = [],
    classes = '',
  ): DialogElement {
    return DialogElement.create(stock.choices(message, title, buttons, classes));
  }

  static showConfirm(message: MarkupText, title: MarkupText, confirm: () => void, classes = ''): DialogElement {
    return DialogElement.create(stock.confirmation(message, title, confirm, classes));
  }

  /** Asks for one line of text, which `okCallback` reads with `getFormJSON` under `inputName`. */
  static showTextInput(options: stock.TextInputOptions): DialogElement {
    return DialogElement.create(stock.textInput(options));
  }

  /** Asks every open dialog to close. False when there was none. */
  static closeAllOpen(): boolean {
    const open = openDialogs();
    for (const dialog of open) dialog.close();
    return open.length > 0;
  }

  async render(conf: DialogConfig): Promise<void> {
    this._buttons = conf.buttons?.filter((button) => button !== undefined) ?? [];
    for (const button of this._buttons) {
      button.id ??= uniqueId();
      logger.log(button.id, 'CREATED DIALOG BUTTON');
    }
    const titleId = uniqueId();
    const [name = titleId, description] = [conf.title && titleId, conf.messageId].filter(Boolean);
    this.tabIndex = 0;
    this.setAttribute('role', 'dialog');
    // Only if a finger can't reach the page behind it either. "true" would keep VoiceOver from the top bar, the only way
    // out of a dialog without a close button.
    if (conf.modal !== false && conf.dimming !== false) this.ariaModal = String(conf.closeButton !== false);
    this.setAttribute('aria-labelledby', name);
    fill(this, dialogMarkup(conf, this._buttons, titleId));
    // Otherwise, users of screen readers would not notice the dialog.
    if (this._mustWait) this.querySelector(`#${titleId}`)?.setAttribute('role', 'alert');
    // It is read in one go, so the user reads tables and lists step by step instead.
    if (description && !this.querySelector('table, ul')) this.setAttribute('aria-describedby', description);
  }

  override firstUpdated(): void {
    const { dialogClass = '', onlyOne, draggable = true } = this.getConf();
    const [kind, ...more] = dialogClass.split(/\s+/).filter(Boolean);
    if (kind && onlyOne) {
      openDialogs()
        .find((other) => other !== this && other.classList.contains(kind))
        ?.close();
    }
    if (kind) this.classList.add(kind, ...more);
    this.classList.toggle(DRAGGABLE, draggable && !isAndroidApp());
    this.show();
    this._listen();
  }

  /** Closes the dialog. Without `force`, its owner can prevent that. */
  close(force = false): void {
    const { precloseCallback, closeCallback } = this.getConf();
    if (this._closing || (!force && precloseCallback?.(this) === false)) return;
    if (this._closing) return; // `precloseCallback` may have closed it
    this._closing = true;
    this._fadeOut();
    // The content is inert now, but the dialog still covers the page while it fades out. The second of two quick taps
    // must neither reach the page nor return the focus to the dialog.
    this.firstElementChild?.setAttribute('inert', '');
    this.tabIndex = -1;
    this.addEventListener('mousedown', (event) => event.preventDefault());
    setTimeout(() => this.destroy(), REMOVAL_MS);
    try {
      closeCallback?.(this);
    } finally {
      this.closed = true;
    }
  }

  /** Closes the dialog, or hides it if it `outlivesView`. */
  putAway(): void {
    if (this.getConf().outlivesView) this.hide(true);
    else this.close();
  }

  /** Fades the dialog out; with `addHidden` it also gives up its place, until `show(true)` brings it back. */
  hide(addHidden = false): void {
    this._fadeOut();
    this.inert = true;
    if (addHidden) this.classList.add('ov-hidden');
  }

  /** Brings a hidden dialog back and gives it the focus. A closed one stays closed. */
  show(removeHidden = false): void {
    if (this._closing) return;
    if (removeHidden) this.classList.remove('ov-hidden');
    this.style.opacity = '1';
    this.inert = false;
    if (this.getConf().modal !== false) this._back ??= watchBack(this, () => this.putAway());
    if (!this._mustWait) this._focus.take();
  }

  /** Centres a dragged dialog again, below the top bar. */
  layout(): void {
    this.style.margin = this.style.left = this.style.top = '';
  }

  getForm(): Form | null {
    return this.querySelector<Form>('ov-form');
  }

  getFormJSON(options: { checkboxFalseHandling?: boolean } = {}): FormValues {
    return this.getForm()?.getFormJSON(options) ?? {};
  }

  /** Does the same as a tap on the button with this id. */
  triggerButton(id: string): unknown {
    return this._press(id);
  }

  override destroy(): void {
    super.destroy(); // also needed if the owner has removed the dialog from the page
    this._leave();
    if (this.parentNode) this.remove();
    else {
      logger.warn('in destroy parent node was null');
      logger.trace();
    }
  }

  /** A dialog that opens by itself must not take the focus from a field in which the user is typing. */
  private get _mustWait(): boolean {
    return this.getConf().modal === false && document.activeElement?.matches('input, textarea') === true;
  }

  private _fadeOut(): void {
    this.style.opacity = '0';
    this._leave();
  }

  private _leave(): void {
    this._back?.destroy();
    this._back = undefined;
    this._focus.giveBack();
  }

  private _listen(): void {
    const { modal = true, formJson, submitCallback } = this.getConf();
    const events = this.keep(new EventDelegator());
    const press = isAndroidApp() ? 'click' : 'tap';
    const act = (e: { currentTarget: Element }) => this.triggerButton(e.currentTarget.id);
    events.delegate(this, press, 'ov-button.ov-dialog-action-button', act, this);
    events.delegate(this, press, '.ov-dialog-close', () => this.close());
    events.delegate(this, 'change', '.ov-dialog-buttons ov-select', (e: { currentTarget: SelectElement }) => {
      this._press(e.currentTarget.id, { select: true, value: e.currentTarget.value ?? '' });
    });
    if (modal) events.delegate(this, 'keydown', '', (e) => this._focus.keepInside(e));
    events.delegate(this, 'keydown', '', (e) => {
      if (e.key !== 'Escape' || e.defaultPrevented || isForWord(e)) return;
      e.preventDefault(); // it would also close a dialog below
      this.putAway();
    });
    events.delegate(this, 'keydown', '.ov-dialog-body ov-form input', (e) => this._enterPressed(e));
    if (formJson && submitCallback) {
      const submitted = (e: SubmitEvent) => {
        e.preventDefault();
        return this._closing || submitCallback({ dialog: this, e });
      };
      events.delegate(this, 'submit', '', submitted, this);
    }
    // Otherwise, a dragged dialog could lie outside a phone that is turned. A phone's keyboard only changes the height.
    let width = window.innerWidth;
    const resized = () => {
      if (width !== window.innerWidth) this.layout();
      width = window.innerWidth;
    };
    window.addEventListener('resize', resized, { signal: this._life.signal });
    // The style sheet may hide the dialog at first, for instance until another question is answered. It may also move the
    // dialog and change its width, for instance when a game begins, whose board a dragged dialog could cover.
    let ownWidth = this.offsetWidth;
    const changed = () => {
      const before = ownWidth;
      ownWidth = this.offsetWidth;
      if (ownWidth === 0 || ownWidth === before) return;
      if (before > 0) this.layout();
      else if (!this.inert) this.show(); // takes the focus
    };
    new ResizeObserver(changed).observe(this);
  }

  /** Sends the form at Enter. Browsers do that only for a form with a single field. */
  private _enterPressed(event: KeyboardEvent): void {
    if (event.key !== 'Enter' || event.defaultPrevented || isForWord(event)) return;
    event.preventDefault();
    if (event.repeat) return; // a key that is still held may have opened the dialog
    const { formJson, submitCallback } = this.getConf();
    const main = this._buttons.find(({ accent }) => accent);
    const input = event.target as HTMLInputElement;
    input.blur(); // fires "change" for what has been typed
    input.focus();
    if (formJson && submitCallback) input.form?.requestSubmit();
    else if (main?.id) document.getElementById(main.id)?.querySelector('button')?.click();
  }

  private _press(id: string, choice?: Pick<DialogPress, 'select' | 'value'>): unknown {
    logger.log(id, 'button pressed');
    const button = this._buttons.find((one) => one.id === id);
    if (!button) logger.warn(id, 'no such button:');
    return button && !this._closing && button.action?.({ dialog: this, button, ...choice });
  }
}

function openDialogs(): DialogElement[] {
  return [...document.querySelectorAll<DialogElement>('ov-dialog')].filter((dialog) => !dialog.closed);
}

function isAndroidApp(): boolean {
  return DeviceInfo.isNativeApp() && DeviceInfo.isAndroid();
}

ComponentFactory.define(DialogElement);

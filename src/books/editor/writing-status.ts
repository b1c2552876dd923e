import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { fill, html } from '../../foundation/markup.ts';

/** The part of the editor that the status line needs. */
interface Writing {
  isConnected(): boolean;
  /** Whether there are changes that the service doesn't have. */
  hasUnsaved(): boolean;
  /** Whether the service refuses them for good. */
  isRefused(): boolean;
  /** Whether one of them is too long for the service. */
  isTooLong(): boolean;
  /** Whether they are stored on the device. */
  isKept(): boolean;
}

/** Most changes are saved within this time, so "Saving…" shows only after it. */
const PATIENCE_MS = 2000;

/** The status line below the text. Tells authors that there is no connection, or that changes aren't saved yet. */
export class WritingStatus {
  private readonly _line = document.createElement('p');
  private readonly _writing: Writing;
  private _waiting: ReturnType<typeof setTimeout> | undefined;
  private _isSlow = false;

  constructor(place: Element, writing: Writing, life: AbortSignal) {
    this._line.className = 'ov-writing-status';
    this._line.role = 'status';
    place.append(this._line);
    this._writing = writing;
    onEnd(life, () => clearTimeout(this._waiting));
  }

  /** Call this whenever something was written or saved, or the connection has changed. */
  update(): void {
    if (!this._writing.hasUnsaved()) {
      clearTimeout(this._waiting);
      this._waiting = undefined;
      this._isSlow = false;
    } else {
      this._waiting ??= setTimeout(() => {
        this._isSlow = true;
        this._show();
      }, PATIENCE_MS);
    }
    this._show();
  }

  private _show(): void {
    const text = this._text;
    if (this._line.textContent !== text) fill(this._line, html`${text}`);
  }

  private get _text(): string {
    if (this._writing.isRefused()) return translate('This book can no longer be saved.');
    if (this._writing.isTooLong()) {
      return translate('This is too long to be saved. Undo it and add it in parts, please.');
    }
    if (this._writing.isConnected()) return this._isSlow ? translate('Saving…') : '';
    if (!this._writing.isKept()) return translate('No connection. Leave this page open until it is back.');
    return translate('No connection. What you write is kept on this device.');
  }
}

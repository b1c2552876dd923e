import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { fill, html } from '../../foundation/markup.ts';

/** What the line of news asks of the editor that it stands in. */
interface Writing {
  isConnected(): boolean;
  /** Whether the service still lacks something. */
  hasUnsaved(): boolean;
  /** Whether it will never get that. */
  isRefused(): boolean;
  /** Whether what it lacks outlasts the page. */
  isKept(): boolean;
}

/** Most changes are saved before one would have read that they are not. */
const PATIENCE_MS = 2000;
/** Whoever has paused for so long does not write at the moment. */
const PAUSE_MS = 60_000;

/** Says below the text what its author has to know: that there is no connection, what is not saved yet, and who else writes. */
export class WritingStatus {
  private readonly _line = document.createElement('p');
  private readonly _writing: Writing;
  /** The others who write, with the timers that take them off. */
  private readonly _others = new Map<string, ReturnType<typeof setTimeout>>();
  private _waiting: ReturnType<typeof setTimeout> | undefined;
  private _isSlow = false;

  constructor(place: Element, writing: Writing, life: AbortSignal) {
    this._line.className = 'ov-writing-status';
    this._line.role = 'status';
    place.append(this._line);
    this._writing = writing;
    onEnd(life, () => {
      clearTimeout(this._waiting);
      this.forgetOthers();
    });
  }

  /** Call it whenever something was written, saved or lost. */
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

  /** Somebody else has changed the text: under another name, or the same user on another device. */
  saw(writer: string): void {
    clearTimeout(this._others.get(writer));
    const forget = () => {
      this._others.delete(writer);
      this._show();
    };
    this._others.set(writer, setTimeout(forget, PAUSE_MS));
    this._show();
  }

  forgetOthers(): void {
    for (const timer of this._others.values()) clearTimeout(timer);
    this._others.clear();
  }

  private _show(): void {
    const names = this._writing.isConnected() && [...this._others.keys()].join(', ');
    const texts = [this._ownState(), names && translateSub('Also writing: {NAMES}', { NAMES: names })].filter(Boolean);
    const text = texts.join(' · ');
    if (this._line.textContent !== text) fill(this._line, html`${text}`);
  }

  private _ownState(): string {
    if (this._writing.isRefused()) return translate('This book can no longer be saved.');
    if (this._writing.isConnected()) return this._isSlow ? translate('Saving…') : '';
    if (!this._writing.isKept()) return translate('No connection. Leave this page open until it is back.');
    return translate('No connection. What you write is kept on this device.');
  }
}

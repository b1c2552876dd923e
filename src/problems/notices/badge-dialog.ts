import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { html, htmlToFragment, type Markup } from '../../foundation/markup.ts';
import { runningTime } from '../../foundation/time/running-time.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { READ_MS } from './notice-queue.ts';
import { followSolving, isSolving } from './solving-state.ts';

/** The dialog opens only this long after the last touch. Otherwise it might catch a tap on the board. */
const REST_MS = 2000;
const BODY = 'ov-achievement-notifier-body';

/**
 * Congratulates the user on new badges, all in one dialog. It covers the board, so it opens only while the user rests,
 * and the next problem removes it. If there was no time to read it, it returns after that problem.
 */
export class BadgeDialog {
  private readonly _waiting: Markup[] = [];
  private _dialog: DialogElement | undefined;
  /** The badges in the dialog. */
  private _shown: Markup[] = [];
  private _shownAt = 0;
  private _timer: ReturnType<typeof setTimeout> | undefined;
  private _isTouching = false;
  private _lastTouch = Number.NEGATIVE_INFINITY;

  constructor(life: AbortSignal) {
    const touched = ({ type }: Event) => {
      this._isTouching = type === 'pointerdown';
      this._lastTouch = runningTime();
      this._update();
    };
    for (const type of ['pointerdown', 'pointerup', 'pointercancel', 'keydown']) {
      window.addEventListener(type, touched, { capture: true, signal: life });
    }
    followSolving(() => this._update(), life);
    onEnd(life, () => clearTimeout(this._timer));
  }

  add(badges: readonly Markup[]): void {
    this._waiting.push(...badges);
    this._update();
  }

  private _update(): void {
    clearTimeout(this._timer);
    if (isSolving()) this._withdraw();
    else if (this._waiting.length > 0 && !this._isTouching) {
      const wait = this._lastTouch + REST_MS - runningTime();
      if (wait > 0) this._timer = setTimeout(() => this._update(), wait);
      else this._show(this._waiting.splice(0));
    }
  }

  private _show(badges: Markup[]): void {
    const open = this._dialog?.closed === false && this._dialog.querySelector(`.${BODY}`);
    this._shown = open ? [...this._shown, ...badges] : badges;
    this._shownAt = runningTime();
    if (open) open.append(htmlToFragment(html`${badges}`));
    else
      this._dialog = DialogElement.showInfo(html`<div class="${BODY}">${badges}</div>`, translate('Congratulations!'));
  }

  private _withdraw(): void {
    const dialog = this._dialog;
    this._dialog = undefined;
    if (!dialog?.isConnected) return;
    if (!dialog.closed && runningTime() - this._shownAt < READ_MS) this._waiting.unshift(...this._shown);
    dialog.destroy(); // a closed dialog still catches taps while it fades out
  }
}

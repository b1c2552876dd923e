import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { html, htmlToFragment, type Markup } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { followSolving, isSolving } from './solving-watch.ts';

/** Who has touched nothing for so many milliseconds is not about to touch the board. */
const REST_MS = 2000;
const BODY = 'ov-achievement-notifier-body';

/**
 * Congratulates on new badges, on all of them in one dialog. It stands over the board: so it opens when the player
 * rests, and the next problem takes it away.
 */
export class BadgeDialog {
  private readonly _waiting: Markup[] = [];
  private _dialog: DialogElement | undefined;
  private _timer: ReturnType<typeof setTimeout> | undefined;
  private _isTouching = false;
  private _lastTouch = Number.NEGATIVE_INFINITY;

  constructor(life: AbortSignal) {
    const touched = ({ type }: Event) => {
      this._isTouching = type === 'pointerdown';
      this._lastTouch = Date.now();
      this._update();
    };
    for (const type of ['pointerdown', 'pointerup', 'pointercancel']) {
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
    if (isSolving()) {
      // Closing it would still take taps while it fades.
      if (this._dialog?.isConnected) this._dialog.destroy();
      this._dialog = undefined;
    } else if (this._waiting.length > 0 && !this._isTouching) {
      const wait = this._lastTouch + REST_MS - Date.now();
      if (wait > 0) this._timer = setTimeout(() => this._update(), wait);
      else this._show(html`${this._waiting.splice(0)}`);
    }
  }

  private _show(badges: Markup): void {
    const open = this._dialog?.closed === false && this._dialog.querySelector(`.${BODY}`);
    if (open) open.append(htmlToFragment(badges));
    else
      this._dialog = DialogElement.showInfo(html`<div class="${BODY}">${badges}</div>`, translate('Congratulations!'));
  }
}

import './notices.css';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { runningTime } from '../../foundation/time/running-time.ts';
import { followSolving, isBusySolving } from './solving-state.ts';

export type NoticeType = 'success' | 'progress' | 'error';

interface Notice {
  content: Markup;
  seconds: number;
  type?: NoticeType | undefined;
}

/** A notice that was in sight this long counts as read. */
export const READ_MS = 2000;

/**
 * Small notices with markup beside the "Next" button, one after the other. While the user is busy solving, none is in
 * sight. A notice that disappears before it could be read returns after the problem.
 */
class NoticeQueue {
  private readonly _place = document.createElement('div');
  /**
   * `left` is the time that a notice still has, in ms. The first notice is in sight, unless the user is busy solving.
   */
  private readonly _waiting: (Notice & { left: number })[] = [];
  private _timer: ReturnType<typeof setTimeout> | undefined;
  private _shownAt = 0;
  /** Ends the watch on the problem screens. Undefined if no notice is waiting. */
  private _watch: AbortController | undefined;

  constructor() {
    this._place.className = 'ov-notices';
    this._place.role = 'status'; // screen readers announce only changes in an element that is there already
    document.body.append(this._place);
    new EventDelegator().delegate(this._place, 'tap', '.ov-notice', () => this._next());
  }

  add(notice: Notice): void {
    this._waiting.push({ ...notice, left: notice.seconds * 1000 });
    if (!this._watch) {
      this._watch = new AbortController();
      followSolving(() => this._update(), this._watch.signal);
    }
    this._update();
  }

  private _update(): void {
    const [notice] = this._waiting;
    if (!notice) {
      this._watch?.abort();
      this._watch = undefined;
    } else if (isBusySolving()) this._withdraw(notice);
    else if (this._timer === undefined) this._show(notice);
  }

  private _show({ content, type, left }: Notice & { left: number }): void {
    fill(this._place, html`<div class="ov-notice ov-notice--${type}">${content}</div>`);
    this._shownAt = runningTime();
    this._timer = setTimeout(() => this._next(), left);
  }

  private _next(): void {
    this._clear();
    this._waiting.shift();
    this._update();
  }

  private _withdraw(notice: Notice & { left: number }): void {
    if (this._timer === undefined) return;
    this._clear();
    notice.left -= runningTime() - this._shownAt;
    if (notice.seconds * 1000 - notice.left >= READ_MS) this._next();
  }

  private _clear(): void {
    clearTimeout(this._timer);
    this._timer = undefined;
    this._place.replaceChildren();
  }
}

/** The notices of the page, for all of its parts. */
export const notices = new NoticeQueue();

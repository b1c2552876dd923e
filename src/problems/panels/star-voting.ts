/*
 * Draws a row of five outlined star buttons and, with it, a strip of filled stars whose width
 * shows the value. An average comes in through `setStars`; a tap draws the user's own vote in its
 * place and sends it for the current target. The rows are built at the first drawing, and later
 * ones change just the width, the label and the pressed state.
 */
import './star-voting.css';
import { translate, translatePlural } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { fill, html } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import { socketOf } from '../../foundation/net/element-socket.ts';
import { roundDecimal } from '../../foundation/util/numbers.ts';
import { noticeNotSaved } from '../../ui/notices/not-saved.ts';
import { problemMessages } from '../problem-messages.ts';

const STARS = [1, 2, 3, 4, 5];

/**
 * Five stars that show how users like a problem. A tap on a star is a vote. With `ro="true"` the element is read-only;
 * with `gtm` it is about a game of guess the move.
 */
export class StarVoting extends HTMLElement {
  /**
   * While this is undefined, taps have no effect, so it must be set before a vote can count.
   */
  private _targetId: number | undefined;

  constructor() {
    super();
    // The listener sits on the element itself because the buttons don't exist until the first
    // drawing.
    new EventDelegator().delegate(this, 'tap', '[data-starnum]', ({ currentTarget }) => {
      this._vote(Number(currentTarget.dataset.starnum));
    });
  }

  /** Shows the average of all votes, from 0 to 5. */
  setStars(quality = 0): void {
    this._draw(quality);
    this.classList.remove('ov-voted');
  }

  setTargetId(id: number | undefined): void {
    this._targetId = id;
  }

  hide(): void {
    this.classList.add('ov-hidden');
  }

  show(): void {
    this.classList.remove('ov-hidden');
  }

  private get _isReadOnly(): boolean {
    return this.getAttribute('ro') === 'true';
  }

  private _vote(quality: number): void {
    // The buttons get their `disabled` state once, when the rows are drawn. This check reads `ro`
    // at the moment of the tap.
    if (this._isReadOnly || this._targetId === undefined) return;
    // The vote is shown at once, before the service has answered.
    this._draw(quality, quality);
    this.classList.add('ov-voted');
    const name = this.getAttribute('gtm') ? 'vote-gtm-quality' : 'vote-quality';
    ask(socketOf(this), problemMessages, name, { quality, targetId: this._targetId }).catch(noticeNotSaved);
  }

  /**
   * With the default `vote` of 0 no star number matches, so an average leaves all buttons
   * unpressed.
   */
  private _draw(quality: number, vote = 0): void {
    if (!this.firstChild) this._drawRows();
    for (const star of this.querySelectorAll('button'))
      star.ariaPressed = String(Number(star.dataset.starnum) === vote);
    const filled = this.querySelector('.ov-star-voting-filled') as HTMLElement;
    // Each star takes a fifth of the width: an average of 3.7 gives 74%. The label is rounded to
    // one decimal, the width is not.
    filled.style.width = `${20 * quality}%`;
    filled.ariaLabel = starsText(roundDecimal(quality, 1));
  }

  private _drawRows(): void {
    const disabled = this._isReadOnly && html` disabled`;
    const buttons = STARS.map(
      (count) =>
        html`<button type="button" class="material-icons" translate="no" data-starnum="${count}" aria-label="${starsText(count)}"${disabled}>star_border</button>`,
    );
    const stars = STARS.map(() => html`<span class="material-icons" translate="no">star</span>`);
    fill(
      this,
      html`${translate('Quality')}<span class="ov-star-voting-rows">${buttons}<span class="ov-star-voting-filled" role="img">${stars}</span></span>`,
    );
  }
}

const starsText = (count: number) => translatePlural('{COUNT} star', '{COUNT} stars', count);

customElements.define('star-voting', StarVoting);

/*
 * Draws one comment in one of two stages: a bare card with the author and the beginning of the
 * plain text, or a full one with votes, actions and a body run by `CommentBody`. Both stages pass
 * through `_take`, which ends what the card held before, keeps the record and puts in new markup.
 * The kept record lets `drawNow` turn a bare card into a full one without being given the data
 * again.
 */
import './comment-holder.css';
import '../../ui/controls/icon.ts';
import '../../ui/menus/fab-menu.ts';
import { type Watch, whenNear } from '../../foundation/component/lazy.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { TimeDisplay } from '../../foundation/time/time-display.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import type { FabMenu, FabMenuItem } from '../../ui/menus/fab-menu.ts';
import { CommentBody } from './comment-body.ts';
import type { PlacedComment } from './comment-messages.ts';
import { bareText, foldText } from './comment-parts.ts';
import { cleanText } from './comment-source.ts';

/** One user's comment as a card. The panel around it acts on its buttons. */
export class CommentHolder extends HTMLElement {
  private _record: PlacedComment | undefined;
  private _body: CommentBody | undefined;
  /**
   * Doubles as the sign that the full card is still due: `drawWhenNear` sets it and `destroy`
   * clears it.
   */
  private _near: Watch | undefined;

  connectedCallback(): void {
    // A card from `CommentList` is still empty when it is connected, so nothing is found here and
    // the list passes the record itself.
    const script = this.querySelector(':scope > .ov-config-data');
    if (script) this.setCommentData(JSON.parse(script.textContent));
  }

  setCommentData(record: PlacedComment): void {
    this._take(record, header(record, this.getAttribute('ro') === 'true'));
    // Has to follow `_take`, which creates the menu. There is none if the comment is not
    // modifiable or the card is read-only.
    this._menu?.setMenuItems(ownActions());
    // `header` leaves the sum empty, so even 0 is written here, as '' differs from '0'.
    this.setVoteSum(record.vote_sum);
    this._body = new CommentBody(this.querySelector('.ov-comment-body') as HTMLElement, cleanText(record));
  }

  /**
   * Shows only the comment's author and plain text, at a tenth of the cost of the whole card. Call `drawWhenNear`
   * later.
   */
  setBareCommentData(record: PlacedComment): void {
    const name = html`<div class="ov-comment-header"><span class="ov-username">${record.username}</span></div>`;
    // The rest is dropped, as the full card starts again from the record.
    const [beginning] = foldText(cleanText(record));
    this._take(record, name, html`<p class="ov-comment-plain">${bareText(beginning)}</p>`);
  }

  /** Draws the whole card when the reader comes near. */
  drawWhenNear(): void {
    this._near = whenNear(this, '100%', () => this.drawNow());
  }

  /** Draws the whole card now, if `drawWhenNear` is still waiting. */
  drawNow(): void {
    // Drawing reaches `destroy` through `_take`, which clears `_near`, so a second call does
    // nothing.
    if (this._near && this._record) this.setCommentData(this._record);
  }

  getCommentData(): PlacedComment | undefined {
    return this._record;
  }

  /** The text that is shown, as markdown. */
  getCommentText(): string | undefined {
    return this._record && cleanText(this._record);
  }

  setVoteSum(sum: number): void {
    const place = this.querySelector('.ov-comment-vote-sum');
    // A bare card has no place for the sum, but `setCommentData` takes it from the record later.
    if (!place || place.textContent === String(sum)) return; // otherwise, a screen reader would repeat it
    place.textContent = String(sum);
    // A sum of 0 gets neither class, and one that returns to 0 loses both.
    place.classList.toggle('ov-comment-vote-sum-good', sum > 0);
    place.classList.toggle('ov-comment-vote-sum-bad', sum < 0);
  }

  focusText(): void {
    // Does nothing on a card that has only been drawn bare, which is why `revealOwn` calls
    // `drawNow` first.
    this._body?.focus();
  }

  destroy(): void {
    this._menu?.destroy();
    this._body?.destroy();
    this._near?.disconnect();
    this._near = undefined;
  }

  private _take(record: PlacedComment, header: Markup, text?: Markup): void {
    // Must come before `fill`, because `destroy` finds the old menu by searching the card's
    // present content.
    this.destroy();
    this._record = record;
    this.dataset.commentId = String(record.comment_id);
    const shadow = !this.hasAttribute('no-shadow') && ' ov-elev--z16';
    fill(
      this,
      html`<article class="ov-card${shadow}">
        ${header}
        <div class="ov-comment-body markdown-body ov-card__supporting-text">${text}</div>
      </article>`,
    );
  }

  private get _menu(): FabMenu | null {
    // Looked up each time, since every `_take` replaces the markup.
    return this.querySelector<FabMenu>('.ov-comment-actions-fab');
  }
}

function header(record: PlacedComment, isReadOnly: boolean): Markup {
  const { username, content_id, modifiable, not_votable } = record;
  const noVotes = isReadOnly || Boolean(not_votable);
  const vote = 'ov-comment-vote-button ov-comment-vote';
  const book = html`<ov-icon name="menu_book" class="ov-comment-from-content-icon" role="img" data-tooltip aria-label="${translate('Comment from book')}"></ov-icon>`;
  // The menu has its own reply item, so the single reply button is only for comments without a
  // menu. A modifiable comment on a read-only card gets that button too, but hidden.
  const actions =
    modifiable && !isReadOnly
      ? html`<fab-menu class="ov-comment-actions-fab" type="down" spacing="0" open-scaling="1.1" doc-click-close></fab-menu>`
      : button('reply', translate('Reply to comment'), 'ov-comment-action-button ov-comment-reply-button', isReadOnly);
  return html`<div class="ov-comment-header ov-card__title">
    <a class="ov-username ov-mobile-route-link" data-username="${username}" href="/chess-statistics/${encodeURIComponent(username)}">${username}</a>
    ${Boolean(content_id) && book}<span class="ov-comment-date">${TimeDisplay.createAge(record.comment_date)}</span>
    ${button('arrow_upward', translate('Vote comment up'), `${vote}-up-button`, noVotes)}
    <span class="ov-comment-vote-sum" aria-live="polite"></span>
    ${button('arrow_downward', translate('Vote comment down'), `${vote}-down-button`, noVotes)}${actions}
  </div>`;
}

function button(iconName: string, tooltip: string, classes: string, hide: boolean): Markup {
  return ButtonElement.create({ iconOnly: true, iconName, tooltip, hide }, classes);
}

function ownActions(): FabMenuItem[] {
  return [
    { name: 'editComment', label: translate('Edit comment'), icon: 'edit', className: 'ov-comment-edit-button' },
    {
      name: 'deleteComment',
      label: translate('Delete comment'),
      icon: 'delete',
      className: 'ov-comment-delete-button',
    },
    { name: 'replyComment', label: translate('Reply to comment'), icon: 'reply', className: 'ov-comment-reply-button' },
  ];
}

customElements.define('comment-holder', CommentHolder);

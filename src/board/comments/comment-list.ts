import { translate } from '../../foundation/i18n/translate.ts';
import { html, htmlToFragment } from '../../foundation/markup.ts';
import { CommentHolder } from './comment-holder.ts';
import type { PlacedComment } from './comment-messages.ts';

interface ListStyle {
  isReadOnly: boolean;
  /** Whether to put an empty header before the comments of each sub-target. The panel's owner fills it. */
  hasHeaders: boolean;
}

/** About twenty usual cards. Later cards are drawn when the reader comes near. */
const CHARACTERS_AT_ONCE = 6000;
/** What a card counts besides its text. Of a text, at most `MAX_COUNTED_CHARACTERS` count. */
const CHARACTERS_PER_CARD = 200;
const MAX_COUNTED_CHARACTERS = 1000;

/** The cards of a panel. */
export class CommentList {
  private readonly _element: Element;
  private readonly _style: ListStyle;
  private _holders: CommentHolder[] = [];

  constructor(element: Element, style: ListStyle) {
    this._element = element;
    this._style = style;
  }

  show(comments: readonly PlacedComment[]): void {
    for (const holder of this._holders) holder.destroy();
    this._element.replaceChildren();
    let room = CHARACTERS_AT_ONCE;
    const far: CommentHolder[] = [];
    this._holders = comments.map((comment, i) => {
      const subId = comment.target_subid;
      if (this._style.hasHeaders && (i === 0 || subId !== comments[i - 1]?.target_subid)) {
        const header = html`<div class="ov-comment-subid-header ov-comment-subid-header-pending" data-id="${subId}"></div>`;
        this._element.append(htmlToFragment(header));
      }
      const holder = this._element.appendChild(new CommentHolder());
      holder.setAttribute('ro', String(this._style.isReadOnly));
      if (room > 0) holder.setCommentData(comment);
      else {
        holder.setBareCommentData(comment);
        far.push(holder);
      }
      room -= CHARACTERS_PER_CARD + Math.min(comment.comment.length, MAX_COUNTED_CHARACTERS);
      return holder;
    });
    // Not in the loop above: each call looks for the element that scrolls, and makes the browser compute styles. After
    // new cards, it would have to do so every time.
    for (const holder of far) holder.drawWhenNear();
  }

  /** Asks guests to log in. They would otherwise see neither a comment nor the button for a new one. */
  showLoginHint(): void {
    const hint = html`<p class="ov-comments-login-hint">${translate('Please log in to comment.')}</p>`;
    this._element.append(htmlToFragment(hint));
  }

  /** Also changes the comment's record, because the panel may draw it again. */
  setVoteSum(commentId: number, sum: number): void {
    const holder = this._holders.find(({ dataset }) => dataset.commentId === String(commentId));
    const record = holder?.getCommentData();
    if (record) record.vote_sum = sum;
    holder?.setVoteSum(sum);
  }

  scrollTo(end: 'top' | 'bottom'): void {
    this._element.scrollTop = end === 'top' ? 0 : this._element.scrollHeight;
  }

  /** Scrolls the list or the page to the user's last comment. With `isRead`, screen readers read it. */
  revealOwn(isRead: boolean): void {
    const own = this._holders.findLast((holder) => holder.getCommentData()?.our_comment);
    own?.drawNow();
    own?.scrollIntoView({ block: 'nearest' });
    if (isRead) own?.focusText();
  }
}

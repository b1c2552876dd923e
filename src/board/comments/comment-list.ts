import { translate } from '../../foundation/i18n/translate.ts';
import { html, htmlToFragment } from '../../foundation/markup.ts';
import { CommentHolder } from './comment-holder.ts';
import type { PlacedComment } from './comment-messages.ts';

/** How a list of comments is drawn. */
interface ListStyle {
  isReadOnly: boolean;
  /** An empty header, which the panel's owner fills, stands before the comments of each sub-target. */
  hasHeaders: boolean;
}

/** Some twenty usual cards count for so many characters. Those after them are drawn when the reader comes near. */
const DRAWN_AT_ONCE = 6000;
/** What a card counts for beside its text, and the most that its text does. */
const CARD = 200;
const LONG_TEXT = 1000;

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
    let room = DRAWN_AT_ONCE;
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
      room -= CARD + Math.min(comment.comment.length, LONG_TEXT);
      return holder;
    });
    // Each looks for its scroller: between the others' cards that would have the page styled anew for every one.
    for (const holder of far) holder.drawWhenNear();
  }

  /** For guests, who would find neither a comment nor the button for one. */
  showLoginHint(): void {
    const hint = html`<p class="ov-comments-login-hint">${translate('Please log in to comment.')}</p>`;
    this._element.append(htmlToFragment(hint));
  }

  /** Changes the comment's record too, which the panel may show again. */
  setVoteSum(commentId: number, sum: number): void {
    const holder = this._holders.find(({ dataset }) => dataset.commentId === String(commentId));
    const record = holder?.getCommentData();
    if (record) record.vote_sum = sum;
    holder?.setVoteSum(sum);
  }

  scrollTo(end: 'top' | 'bottom'): void {
    this._element.scrollTop = end === 'top' ? 0 : this._element.scrollHeight;
  }

  /** Brings the user's last comment into sight also where the page scrolls, and not the list. */
  revealOwn(): void {
    const own = this._holders.findLast((holder) => holder.getCommentData()?.our_comment);
    own?.drawNow();
    own?.scrollIntoView({ block: 'nearest' });
  }
}

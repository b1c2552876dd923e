import './comments-panel.css';
import { EventElement } from '../../foundation/component/event-element.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { listen } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type MarkupText, trusted } from '../../foundation/markup.ts';
import { ask, hear } from '../../foundation/net/ask.ts';
import { onMessage } from '../../foundation/net/element-socket.ts';
import { OneAtATime } from '../../foundation/net/one-at-a-time.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { Collapsible } from '../../ui/controls/collapsible.ts';
import { noticeNotSaved } from '../../ui/notices/not-saved.ts';
import { loadMarkdown } from '../markdown/comment-text.ts';
import { CommentEntryForm } from './comment-entry-form.ts';
import type { CommentHolder } from './comment-holder.ts';
import { CommentList } from './comment-list.ts';
import {
  type AddReply,
  type AddRequest,
  ALL_COMMENTS_THRESHOLD,
  COMMENT_SEND_TIMEOUT,
  type CommentCounts,
  type CommentTarget,
  commentMessages,
  DEFAULT_COMMENTS_THRESHOLD,
  type DeleteRequest,
  isSameTarget,
  type ListReply,
  type ListRequest,
  type PlacedComment,
  TARGET_TYPES,
  type TargetOptions,
  type VoteReply,
  WHOLE_TARGET,
} from './comment-messages.ts';
import { noticeRefusedVote } from './comment-notices.ts';
import { rankComments } from './comment-ranking.ts';
import { cleanText } from './comment-source.ts';
import { CommentWriter } from './comment-writer.ts';
import { commentsHeader } from './comments-header.ts';

const log = new Logger('comments');

interface CommentsEvents {
  commentAdded: { data: AddRequest & { oldComment: string | undefined } };
  commentDeleted: { data: DeleteRequest & { comment: string } };
  /** Fired when the list has been drawn. The owner can now fill the headers of the sub-targets. */
  commentsShown: Record<string, never>;
  subIdHeaderClicked: { subId: number };
}

/**
 * Shows the comments on one target, and lets the user write and vote. The header of the collapsible around it shows the
 * count, unless the panel has the attribute `not-collapsible`. Its methods work once it has been in the page.
 */
export class CommentsPanel extends EventElement<CommentsEvents> {
  /** The numbers in the header. */
  counts: CommentCounts | undefined;
  private readonly _life = new AbortController();
  private readonly _lists = new OneAtATime(COMMENT_SEND_TIMEOUT, this._life.signal);
  private _socket!: WebSocketClient;
  private _writer!: CommentWriter;
  private _list!: CommentList;
  private _collapsible: Collapsible | undefined;
  private _target: CommentTarget = { targetId: undefined, subId: WHOLE_TARGET, targetType: undefined, targetOpts: {} };
  private _threshold = DEFAULT_COMMENTS_THRESHOLD;
  private _annotation: MarkupText = '';
  /** The comments of the last reply; undefined if they have to be requested. */
  private _comments: PlacedComment[] | undefined;
  private _best: PlacedComment | undefined;
  /**
   * Whether the counts have been requested, but not received yet. A request that replaces a pending one must ask for
   * them again.
   */
  private _awaitsCounts = false;
  /** Whether to open the list when the comments arrive. */
  private _isShowPending = false;
  /** The user's change that the next list will show. */
  private _change: 'added' | 'other' | undefined;

  connectedCallback(): void {
    if (this._list) return;
    this.classList.add('ov-comments-panel');
    fill(
      this,
      html`<div class="ov-comment-entry"></div><p class="ov-comments-write-only-message">${translate('You can only add comments.')}</p><div class="ov-comment-list"></div>`,
    );
    const [entry, , list] = [...this.children] as [Element, Element, Element];
    const type = this.getAttribute('target-type') ?? 'problem';
    this._target.targetType = new Map(Object.entries(TARGET_TYPES)).get(type);
    const form = new CommentEntryForm(entry, this.hasAttribute('allow-private'), this._isReadOnly);
    this._list = new CommentList(list, { isReadOnly: this._isReadOnly, hasHeaders: this._allForTarget });
    this._socket = WebSocketClient.init();
    hear(this._socket, commentMessages, 'comment-vote', (reply) => this._voted(reply), this._life.signal);
    const owner = { target: () => this._target, stored: this._stored.bind(this) };
    this._writer = new CommentWriter(form, this._socket, owner, this._life.signal);
    onMessage(this._socket, 'connectionStarted', () => this._writer.sendSubmitted(), this._life.signal);
    if (!this.hasAttribute('not-collapsible')) this._joinCollapsible();
    this._listenToTaps();
    this._writer.sendSubmitted(); // comments that an earlier run of the app has left
  }

  setTarget(targetId: number | string, subId: number | string = WHOLE_TARGET, targetOpts: TargetOptions = {}): void {
    this._aimAt({ ...this._target, targetId, subId, targetOpts });
  }

  setSubTarget(subId: number | string): void {
    this._aimAt({ ...this._target, subId });
  }

  setTargetType(targetType: number): void {
    this._aimAt({ ...this._target, targetType });
  }

  /**
   * Requests the comments, and with `withCounts` also the numbers in the header. If the list is open, it shows the
   * reply.
   */
  getComments(threshold = DEFAULT_COMMENTS_THRESHOLD, withCounts = false): void {
    this._threshold = threshold;
    this._comments = undefined;
    this._drawHeader();
    if (this._isListWanted) void loadMarkdown();
    this._awaitsCounts ||= withCounts;
    const request = {
      ...this._target,
      commentThreshold: threshold,
      onlyMine: this._isWriteOnly,
      allForTarget: this._allForTarget,
      setNumOnResponse: this._awaitsCounts,
    };
    // Caught here, so that a refusal doesn't hold up the next request.
    const list = () =>
      ask(this._socket, commentMessages, 'get-comments', request).catch((error) => log.warn(error, 'got no comments'));
    void this._lists.of(list).then((reply) => reply && this._listed(request, reply));
  }

  getAllComments(): void {
    this.getComments(ALL_COMMENTS_THRESHOLD);
  }

  /** Sets the numbers in the header. The list will request its comments again when it next opens. */
  setNumComments(all = 0, shown = all): void {
    this.counts = { num_comments_all: all, num_comments: shown };
    this._comments = undefined;
    this._drawHeader();
  }

  /** Shows the owner's markup after the count, such as the current move. */
  setHeaderAnnotation(annotation: MarkupText): void {
    this._annotation = annotation;
    this._drawHeader();
  }

  showComments(show: boolean): void {
    this._isShowPending = show;
    if (!show) this.collapse();
    else if (this._comments) this._showList();
    else this.getComments();
  }

  collapse(): void {
    this._collapsible?.collapse();
  }

  hide(): void {
    this._collapsible?.classList.add('ov-hidden');
  }

  show(): void {
    this._collapsible?.classList.remove('ov-hidden');
  }

  /** Hides and empties the panel. An unsent text returns when the panel gets the same target again. */
  reset(): void {
    this.hide();
    this._writer.leave();
    this._forgetComments();
    this.showComments(false);
  }

  /** In write-only mode users see only their own comments, for instance during a rated game. */
  setWriteOnly(isWriteOnly: boolean): void {
    if (isWriteOnly !== this._isWriteOnly) this._forgetComments();
    this.classList.toggle('ov-comments-write-only', isWriteOnly);
  }

  setWriteOnlyMessage(message: MarkupText): void {
    fill(this.querySelector('.ov-comments-write-only-message') as Element, trusted(message));
  }

  /** Adds moves to the text in the form. Readers will see them as a board on which they can play through the moves. */
  copyPGNToComment(moves: string, fen: string, flip?: string): void {
    if (this._isReadOnly) return;
    this._collapsible?.expand();
    this._writer.drafts.write(`[moves ${flip === 'true' ? 'flip=true ' : ''}start=${fen}]${moves}[/moves]`);
  }

  /** The best of the target's comments; undefined unless two or more have been ranked. */
  getBestComment(): PlacedComment | undefined {
    return this._best;
  }

  override destroy(): void {
    this._life.abort();
    this._list?.show([]);
  }

  private get _isReadOnly(): boolean {
    return this.getAttribute('ro') === 'true';
  }

  private get _isWriteOnly(): boolean {
    return this.classList.contains('ov-comments-write-only');
  }

  private get _allForTarget(): boolean {
    return this.getAttribute('show-all-for-target') === 'true';
  }

  private get _isListWanted(): boolean {
    return this._isShowPending || (this._collapsible?.isExpanded() ?? true);
  }

  private _joinCollapsible(): void {
    const collapsible = this.closest<Collapsible>('ov-collapsible');
    if (!(collapsible instanceof Collapsible)) return;
    this._collapsible = collapsible;
    const { signal } = this._life;
    listen(collapsible, 'collapsible-expanded', () => this.showComments(true), signal);
    listen(collapsible, 'collapsible-collapsed', () => this.showComments(false), signal);
    const showHidden = (tap: Event) => {
      if (!(tap.target as Element).closest('.ov-show-all-comments-button')) return;
      tap.stopPropagation(); // the header around the button would close the list
      this._isShowPending = true;
      this.getAllComments();
    };
    collapsible.addEventListener('tap', showHidden, { capture: true, signal });
  }

  private _listenToTaps(): void {
    const taps = new EventDelegator(this._life.signal);
    const on = (selector: string, act: (control: HTMLElement) => unknown) =>
      taps.delegate(this, 'tap', selector, ({ currentTarget }) => act(currentTarget), this);
    const onComment = (selector: string, act: (comment: PlacedComment) => unknown) =>
      on(selector, (control) => {
        const comment = control.closest<CommentHolder>('comment-holder')?.getCommentData();
        return comment && act(comment);
      });
    const vote = (value: 1 | -1) => (comment: PlacedComment) => {
      const request = { commentId: String(comment.comment_id), vote: value, targetType: this._target.targetType };
      return ask(this._socket, commentMessages, 'comment-vote', request).catch(({ message }: Error) =>
        noticeRefusedVote(message),
      );
    };
    on('.ov-comment-subid-header', ({ dataset }) => {
      this.fire('subIdHeaderClicked', { subId: Number.parseInt(dataset.id ?? '', 10) || 0 });
    });
    if (this._isReadOnly) return;
    on('.ov-add-comment-button', () => this._writer.drafts.write());
    on('.ov-comment-submit-button', () => this._writer.submit());
    on('.ov-comment-cancel-button', () => this._writer.cancel());
    onComment('.ov-comment-vote-up-button', vote(1));
    onComment('.ov-comment-vote-down-button', vote(-1));
    onComment('.ov-comment-reply-button', (comment) => this._writer.drafts.reply(comment));
    onComment('.ov-comment-edit-button', (comment) => this._writer.drafts.edit(comment));
    onComment('.ov-comment-delete-button', (comment) => this._delete(comment));
  }

  private _shows(target: CommentTarget): boolean {
    return isSameTarget(target, this._target, this._allForTarget);
  }

  private _aimAt(target: CommentTarget): void {
    if (!this._shows(target)) {
      this._forgetComments();
      this._awaitsCounts = false;
    }
    this._target = target;
    this._writer.drafts.arrive();
  }

  private _forgetComments(): void {
    this._comments = this._best = this._change = undefined;
    this._threshold = DEFAULT_COMMENTS_THRESHOLD;
    this._list.show([]);
    this._drawHeader();
  }

  private _drawHeader(): void {
    const showsHidden = this._threshold === ALL_COMMENTS_THRESHOLD;
    const state = { counts: this.counts, annotation: this._annotation, allForTarget: this._allForTarget, showsHidden };
    this._collapsible?.setHeaderContent(commentsHeader(state));
  }

  private _listed(request: ListRequest, { comments = [], targetId, origTargetId, counts }: ListReply): void {
    if (!this._shows(request)) return;
    const { targetType, commentThreshold } = request;
    if (request.onlyMine !== this._isWriteOnly) {
      // The mode has changed since the request, and others' comments might now give the answer away.
      this.getComments(this._threshold);
      return;
    }
    this._awaitsCounts = false;
    const cleanPGN = targetType === TARGET_TYPES['opening-move'];
    const place = { targetId, origTargetId: origTargetId ?? targetId, targetType, cleanPGN };
    let placed: PlacedComment[] = comments.map((comment) => ({ ...comment, ...place }));
    if (this.getAttribute('sort-method') === 'ranking' && placed.length > 1) {
      ({ best: this._best, ranked: placed } = rankComments(placed));
    }
    if (counts) this.setNumComments(counts.num_comments_all, counts.num_comments);
    else if (this.counts && commentThreshold === DEFAULT_COMMENTS_THRESHOLD && !request.onlyMine) {
      // The list is newer than the owner's numbers: others may have written since.
      this.setNumComments(placed.length + this.counts.num_comments_all - this.counts.num_comments, placed.length);
    }
    this._comments = placed;
    if (this._isListWanted) this._showList();
  }

  private _showList(): void {
    if (this._collapsible && !this._collapsible.isExpanded()) {
      this._collapsible.expand(); // which calls this again
      return;
    }
    const change = this._change;
    const isRead = this.querySelector(':focus:not(textarea)') !== null; // otherwise, the user may write the next comment
    this._isShowPending = false;
    this._change = undefined;
    this._list.show(this._comments ?? []);
    if (this._isReadOnly && this._comments?.length === 0) this._list.showLoginHint();
    this.fire('commentsShown', {});
    // Scrolling needs the layout, which takes long with many comments. A tap can be handled before the next frame.
    requestAnimationFrame(() => {
      this._list.scrollTo(change ? 'bottom' : 'top');
      if (change === 'added') this._list.revealOwn(isRead);
    });
  }

  private _stored(target: CommentTarget, request: AddRequest, { oldComment, ...counts }: AddReply): void {
    this.fire('commentAdded', { data: { ...request, oldComment } });
    this._refresh(target, counts, request.editId ? 'other' : 'added');
  }

  private _delete(comment: PlacedComment): void {
    const target = this._target;
    const { targetId, subId, targetOpts } = target;
    const request = { targetId, subId, targetOpts, commentId: String(comment.comment_id) };
    ask(this._socket, commentMessages, 'delete-comment', request).then((counts) => {
      if (this._life.signal.aborted) return;
      this._refresh(target, counts, 'other');
      this.fire('commentDeleted', { data: { ...request, comment: cleanText(comment) } });
    }, noticeNotSaved);
  }

  private _refresh(target: CommentTarget, counts: Partial<CommentCounts>, change: 'added' | 'other'): void {
    if (!this._shows(target)) return;
    // The reply to a change counts only one sub-target's comments. If the first reply was lost, there are no counts.
    const hasCounts = !this._allForTarget && counts.num_comments_all !== undefined;
    if (hasCounts) this.setNumComments(counts.num_comments_all, counts.num_comments);
    this._change = change;
    this.getComments(this._threshold, !hasCounts);
  }

  private _voted({ targetType, comment_id, vote_sum }: VoteReply): void {
    if (targetType === this._target.targetType && comment_id) this._list.setVoteSum(comment_id, vote_sum);
  }
}

customElements.define('comments-panel', CommentsPanel);

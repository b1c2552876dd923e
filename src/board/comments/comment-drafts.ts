import { randomHexId } from '../../foundation/util/ids.ts';
import type { CommentEntryForm, EntryValues } from './comment-entry-form.ts';
import {
  type AddRequest,
  type CommentTarget,
  isSameTarget,
  PRIVATE_COMMENT,
  TARGET_TYPES,
  type UserComment,
  WHOLE_TARGET,
} from './comment-messages.ts';
import { quote, rawText } from './comment-source.ts';
import { WaitingDrafts } from './waiting-drafts.ts';

/** A comment that the server doesn't have yet. */
export interface Draft extends EntryValues, Pick<AddRequest, 'replyId' | 'editId'> {
  /** It stays while the text changes. */
  id: string;
  target: CommentTarget;
  /** What stood in the form before the user typed: a quote, or the text to edit. */
  given: string;
  /** The user wants it to go to the server as it is. */
  isSubmitted?: boolean;
}

/**
 * What the user writes in one panel. A text that has to leave the form unsent waits here, and returns as soon as the
 * form is free and the panel shows its target.
 */
export class CommentDrafts {
  private readonly _form: CommentEntryForm;
  private readonly _target: () => CommentTarget;
  private readonly _waiting = new WaitingDrafts();
  private _open: Draft | undefined;
  /** The draft in the form, as the device had it when this page last read or wrote it. */
  private _kept: Draft | undefined;
  /** The panel is between two targets: a draft that opened now would be taken along to the next. */
  private _isAway = false;

  constructor(form: CommentEntryForm, target: () => CommentTarget) {
    this._form = form;
    this._target = target;
  }

  /**
   * The draft in the form. A new comment follows the panel from move to move, until it is submitted; a reply or an edit
   * stays where it began.
   */
  current(): Draft | undefined {
    const open = this._open;
    const typed = this._form.values();
    if (!open || (open.isSubmitted && isSameEntry(open, typed))) return open;
    const draft = { ...open, ...typed, isSubmitted: false };
    return draft.replyId || draft.editId ? draft : { ...draft, target: this._target() };
  }

  /** Marks the draft in the form, which stays there until `takeSubmitted`. A change takes the mark away. */
  submit(): void {
    this._open = this.current();
    if (this._open) this.markSubmitted(this._open);
  }

  markSubmitted(draft: Draft): void {
    draft.isSubmitted = true;
    this._kept = undefined;
    this._waiting.keep(draft);
  }

  /** Hands out a submitted draft, as if it were closed. */
  takeSubmitted(): Draft | undefined {
    const draft = this.current();
    if (!draft?.isSubmitted) return this._waiting.take(({ isSubmitted = false }) => isSubmitted);
    this._close();
    return draft;
  }

  /** Opens the form, and adds to its text. */
  write(more = ''): void {
    const draft = this.current() ?? this._blank();
    this._edit({ ...draft, text: draft.text + more });
  }

  /** What the user has begun to write goes on below the quote. */
  reply(comment: UserComment): void {
    if (this._open?.editId) this._putAside();
    const { id, text, given: before, isPrivate } = this.current() ?? this._blank();
    const given = quote(comment);
    const replyId = String(comment.comment_id);
    this._edit({ ...this._blank(), id, isPrivate, replyId, given, text: text === before ? given : given + text });
  }

  edit(comment: UserComment): void {
    const editId = String(comment.comment_id);
    const given = rawText(comment);
    this._putAside();
    const begun = this._waiting.take((draft) => draft.editId === editId);
    const isPrivate = comment.comment_type === PRIVATE_COMMENT;
    const forMove = String(comment.target_subid) !== String(WHOLE_TARGET);
    this._edit(begun ?? { ...this._blank(), editId, given, text: given, isPrivate, forMove });
  }

  /** Gives up the draft in the form. */
  discard(): void {
    if (this._open) this._waiting.forget(this._open);
    this._close();
  }

  /** Has the device keep what stands in the form: the app may end at any moment. */
  keep(): void {
    const draft = this.current();
    // Another page of the user's may have gone on with a draft that has not changed here, or have sent it.
    if (!draft || (this._kept && isSameDraft(draft, this._kept))) return;
    this._kept = draft;
    if (draft.isSubmitted || hasTyped(draft)) this._waiting.keep(draft);
    else this._waiting.forget(draft);
  }

  /** The panel leaves its target. Gives the draft that has to wait for its return, if there is one. */
  leave(): Draft | undefined {
    this._isAway = true;
    return this._putAside();
  }

  /** The panel has been given a target. */
  arrive(): void {
    this._isAway = false;
    this._resume();
  }

  /** Takes back a draft that was closed. It never replaces a text that the user has begun since. */
  giveBack(draft: Draft): void {
    this._waiting.add(draft);
    this._resume();
  }

  /** Forgets a draft that the server has, also one that came back because its answer was late. */
  withdraw(draft: Draft): void {
    this._waiting.forget(draft);
    if (this._open === draft && this.current()?.text === draft.text) this._close();
    else this._waiting.take((other) => other === draft);
  }

  private _close(): void {
    this._open = undefined;
    this._form.close();
    this._resume();
  }

  /** Closes the form and keeps what the user typed. */
  private _putAside(): Draft | undefined {
    const draft = this.current();
    if (!draft) return undefined;
    this._open = undefined;
    this._form.close();
    if (hasTyped(draft)) this._waiting.add(draft);
    else this._waiting.forget(draft);
    return hasTyped(draft) ? draft : undefined;
  }

  /** Opens a waiting draft of the panel's target, if the form is free. */
  private _resume(): void {
    if (this._open || this._isAway) return;
    const draft = this._waiting.take(({ target }) => isSameTarget(target, this._target(), false));
    if (!draft) return;
    this._show(draft);
    this._kept = draft;
  }

  private _blank(): Draft {
    const target = this._target();
    const ids = { id: randomHexId(), replyId: 0, editId: 0 } as const;
    return { ...ids, target, given: '', text: '', isPrivate: false, forMove: !hasChoice(target) };
  }

  private _show(draft: Draft): void {
    this._open = draft;
    this._form.open(draft, hasChoice(draft.target) && !draft.editId);
  }

  private _edit(draft: Draft): void {
    draft.isSubmitted = false;
    this._isAway = false;
    this._show(draft);
    this._form.focus();
  }
}

/** Whether a draft holds work of the user's. */
export function hasTyped({ text, given }: Draft): boolean {
  return text !== given && text.trim() !== '';
}

function isSameEntry(a: EntryValues, b: EntryValues): boolean {
  return a.text === b.text && a.isPrivate === b.isPrivate && a.forMove === b.forMove;
}

function isSameDraft(a: Draft, b: Draft): boolean {
  const isSameState = a.id === b.id && Boolean(a.isSubmitted) === Boolean(b.isSubmitted);
  return isSameState && isSameEntry(a, b) && isSameTarget(a.target, b.target, false);
}

/** The message that stores a draft. */
export function toRequest({ id: addId, target, text, forMove, isPrivate, replyId, editId }: Draft): AddRequest {
  const isForPosition = target.targetType === TARGET_TYPES['opening-move'] && !forMove;
  const subId = isForPosition ? WHOLE_TARGET : target.subId;
  return { ...target, subId, addId, comment: text, isPrivate, replyId, editId };
}

/** In an opening the user may choose between commenting on the move and on the position. */
function hasChoice({ targetType, targetOpts }: CommentTarget): boolean {
  return targetType === TARGET_TYPES['opening-move'] && !targetOpts.forceForMoveComment;
}

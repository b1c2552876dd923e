import { serviceTime } from '../../foundation/time/service-time.ts';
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

/** A comment that the service doesn't have yet. */
export interface Draft extends EntryValues, Pick<AddRequest, 'replyId' | 'editId'> {
  /** Stays the same while the text changes. */
  id: string;
  target: CommentTarget;
  /** The text with which the form opened: a quote, or the comment to edit. */
  given: string;
  /** Whether the user has submitted the draft, and hasn't changed it since. */
  isSubmitted?: boolean;
  /** When the user has submitted the draft, in ms since the epoch. Without a connection, it is sent much later. */
  at?: number;
}

/**
 * The user's drafts in one panel. A draft that has to leave the form unsent waits here. It returns as soon as the form
 * is free and the panel shows its target.
 */
export class CommentDrafts {
  private readonly _form: CommentEntryForm;
  private readonly _target: () => CommentTarget;
  private readonly _waiting = new WaitingDrafts();
  private _open: Draft | undefined;
  /** The draft in the form as this page last read it from the device, or stored it there. */
  private _kept: Draft | undefined;
  /** Whether the panel is between two targets. A draft that opened now would be taken to the next one. */
  private _isAway = false;

  constructor(form: CommentEntryForm, target: () => CommentTarget) {
    this._form = form;
    this._target = target;
  }

  /**
   * The draft in the form. A new comment takes the panel's current target until it is submitted. A reply or an edit
   * keeps its target.
   */
  current(): Draft | undefined {
    const open = this._open;
    const typed = this._form.values();
    if (!open || (open.isSubmitted && isSameEntry(open, typed))) return open;
    const draft = { ...open, ...typed, isSubmitted: false };
    return draft.replyId || draft.editId ? draft : { ...draft, target: this._target() };
  }

  /**
   * Marks the draft in the form as submitted. It stays there until `takeSubmitted`, and loses the mark if the user
   * changes it.
   */
  submit(): void {
    this._open = this.current();
    if (this._open) this.markSubmitted(this._open);
  }

  markSubmitted(draft: Draft): void {
    draft.isSubmitted = true;
    draft.at = serviceTime();
    this._kept = undefined;
    this._waiting.keep(draft);
  }

  /** Returns a submitted draft, and removes it from the form or from the waiting ones. */
  takeSubmitted(): Draft | undefined {
    const draft = this.current();
    if (!draft?.isSubmitted) return this._waiting.take(({ isSubmitted = false }) => isSubmitted);
    this._close();
    return draft;
  }

  /** Opens the form, and appends to its text. */
  write(more = ''): void {
    const draft = this.current() ?? this._blank();
    this._edit({ ...draft, text: draft.text + more });
  }

  /** Begins a reply with a quote. What the user has already written goes below the quote. */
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

  /** Deletes the draft in the form. */
  discard(): void {
    if (this._open) this._waiting.forget(this._open);
    this._close();
  }

  /** Stores the draft in the form on the device, because the app may end at any moment. */
  keep(): void {
    const draft = this.current();
    // An unchanged draft isn't stored again: another page of the user's may have changed or sent it meanwhile.
    if (!draft || (this._kept && isSameDraft(draft, this._kept))) return;
    this._kept = draft;
    if (draft.isSubmitted || hasTyped(draft)) this._waiting.keep(draft);
    else this._waiting.forget(draft);
  }

  /** Called when the panel leaves its target. Returns the draft that now waits for its return, if there is one. */
  leave(): Draft | undefined {
    this._isAway = true;
    return this._putAside();
  }

  /** Called when the panel has been given a target. */
  arrive(): void {
    this._isAway = false;
    this._resume();
  }

  /** Takes back a draft that has left the form. If the user has begun another text since, the draft waits. */
  giveBack(draft: Draft): void {
    this._waiting.add(draft);
    this._resume();
  }

  /** Deletes a draft that the service has. If the reply was late, the draft may be back in the form. */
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

  /** Closes the form. If the user has typed anything, keeps the draft and returns it. */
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

/** Whether the draft holds anything that the user has typed. */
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

/** The request that stores a draft. */
export function toRequest({ id: addId, target, text, forMove, isPrivate, replyId, editId, at }: Draft): AddRequest {
  const isForPosition = target.targetType === TARGET_TYPES['opening-move'] && !forMove;
  const subId = isForPosition ? WHOLE_TARGET : target.subId;
  return { ...target, subId, addId, comment: text, isPrivate, replyId, editId, at };
}

/** Whether the user may choose between a comment on the move and one on the position. Only openings offer that. */
function hasChoice({ targetType, targetOpts }: CommentTarget): boolean {
  return targetType === TARGET_TYPES['opening-move'] && !targetOpts.forceForMoveComment;
}

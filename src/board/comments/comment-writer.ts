import { CONNECTION_LOST } from '../../foundation/net/requests.ts';
import { CommentDrafts, type Draft, hasTyped, toRequest } from './comment-drafts.ts';
import type { CommentEntryForm } from './comment-entry-form.ts';
import { type AddReply, type AddRequest, COMMENT_SEND_TIMEOUT, type CommentTarget } from './comment-messages.ts';
import { hideWaiting, noticeDiscarded, noticeLeftBehind, noticeNotStored, noticeWaiting } from './comment-notices.ts';
import type { CommentSender } from './comment-sender.ts';

interface Panel {
  target(): CommentTarget;
  /** Called when the service has stored the comment that was written about `target`. */
  stored(target: CommentTarget, request: AddRequest, reply: AddReply): void;
}

/** Submits, cancels or puts aside the text in a panel's form, without ever losing it. */
export class CommentWriter {
  readonly drafts: CommentDrafts;
  private readonly _sender: CommentSender;
  private readonly _panel: Panel;
  private readonly _life: AbortSignal;

  constructor(form: CommentEntryForm, sender: CommentSender, panel: Panel, life: AbortSignal) {
    this.drafts = new CommentDrafts(form, panel.target);
    this._sender = sender;
    this._panel = panel;
    this._life = life;
    document.addEventListener('visibilitychange', () => this.drafts.keep(), { signal: life });
  }

  submit(): void {
    const draft = this.drafts.current();
    if (!draft?.text.trim()) {
      if (draft) this.drafts.write(); // puts the cursor into the empty field
      return;
    }
    this.drafts.submit();
    this._sendOrWait();
  }

  cancel(): void {
    const draft = this.drafts.current();
    this.drafts.discard();
    if (draft && hasTyped(draft)) noticeDiscarded(() => this.drafts.giveBack({ ...draft, isSubmitted: false }));
  }

  /** Called when the panel leaves its target, perhaps for good. */
  leave(): void {
    const draft = this.drafts.leave();
    if (!draft || draft.isSubmitted) return;
    noticeLeftBehind(() => {
      this.drafts.markSubmitted(draft);
      this._sendOrWait();
    });
  }

  /**
   * Sends the submitted comments one after the other. Call it at each new connection: without a connection, a comment
   * waits in the form, because the user wouldn't see it in the socket's queue. Set `hasWaited` if another page of the
   * user's may have found a comment on the device and sent it.
   */
  sendSubmitted(hasWaited = true): void {
    const draft = this._sender.isReady() ? this.drafts.takeSubmitted() : undefined;
    if (draft) this._send(draft, hasWaited);
  }

  private _sendOrWait(): void {
    if (this._sender.isReady()) this.sendSubmitted(false);
    else noticeWaiting();
  }

  private _send(draft: Draft, isInDoubt: boolean): void {
    hideWaiting();
    const request = toRequest(draft);
    const reply = this._sender.send(request, isInDoubt);
    const late = new Promise<never>((_, fail) => {
      setTimeout(() => fail(new Error(CONNECTION_LOST)), COMMENT_SEND_TIMEOUT);
    });
    Promise.race([reply, late]).catch(({ message }: Error) => {
      if (this._life.aborted) return;
      draft.isSubmitted = message === CONNECTION_LOST;
      this.drafts.giveBack(draft);
      if (draft.isSubmitted) this._sendOrWait();
      else noticeNotStored(message);
    });
    // Also runs if the reply comes after the timeout.
    const taken = reply.then(
      (stored) => {
        this.drafts.withdraw(draft);
        if (!this._life.aborted) this._panel.stored(draft.target, request, stored);
      },
      () => {},
    );
    void taken.then(() => this.sendSubmitted());
  }
}

import { CommentDrafts, type Draft, hasTyped, toRequest } from './comment-drafts.ts';
import type { CommentEntryForm } from './comment-entry-form.ts';
import { type AddReply, type AddRequest, COMMENT_SEND_TIMEOUT, type CommentTarget } from './comment-messages.ts';
import { noticeDiscarded, noticeLeftBehind, noticeNotStored } from './comment-notices.ts';
import { type CommentSender, NO_REPLY } from './comment-sender.ts';

interface Panel {
  target(): CommentTarget;
  /** The server has the comment that was written about `target`. */
  stored(target: CommentTarget, request: AddRequest, reply: AddReply): void;
}

/** The ways in which a text leaves a panel's form. None of them loses it. */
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
  }

  submit(): void {
    const draft = this.drafts.current();
    if (!draft?.text.trim()) {
      if (draft) this.drafts.write(); // back to the empty field
    } else if (this._canSend()) {
      this.drafts.close();
      this._send(draft);
    }
  }

  cancel(): void {
    const draft = this.drafts.current();
    this.drafts.close();
    if (draft && hasTyped(draft)) noticeDiscarded(() => this.drafts.giveBack(draft));
  }

  /** The panel leaves its target, perhaps for good. */
  leave(): void {
    const draft = this.drafts.leave();
    if (!draft) return;
    noticeLeftBehind(() => {
      if (this._canSend() && this.drafts.withdraw(draft)) this._send(draft);
    });
  }

  /** In the socket's queue a text would be out of sight, and gone with the app. */
  private _canSend(): boolean {
    const isConnected = this._sender.isReady();
    if (!isConnected) noticeNotStored(NO_REPLY);
    return isConnected;
  }

  private _send(draft: Draft): void {
    const request = toRequest(draft);
    const reply = this._sender.send(request);
    const late = new Promise<never>((_, fail) => {
      setTimeout(() => fail(new Error(NO_REPLY)), COMMENT_SEND_TIMEOUT);
    });
    Promise.race([reply, late]).catch(({ message }: Error) => {
      if (this._life.aborted) return;
      noticeNotStored(message);
      this.drafts.giveBack(draft);
    });
    // Also after it was late.
    reply.then(
      (stored) => {
        if (this._life.aborted) return;
        this.drafts.withdraw(draft);
        this._panel.stored(draft.target, request, stored);
      },
      () => {},
    );
  }
}

import { ask } from '../../foundation/net/ask.ts';
import { CONNECTION_LOST } from '../../foundation/net/requests.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { CommentDrafts, type Draft, hasTyped, toRequest } from './comment-drafts.ts';
import type { CommentEntryForm } from './comment-entry-form.ts';
import {
  type AddReply,
  type AddRequest,
  COMMENT_SEND_TIMEOUT,
  type CommentTarget,
  commentMessages,
} from './comment-messages.ts';
import { hideWaiting, noticeDiscarded, noticeLeftBehind, noticeNotStored, noticeWaiting } from './comment-notices.ts';

interface Panel {
  target(): CommentTarget;
  /** Called when the service has stored the comment that was written about `target`. */
  stored(target: CommentTarget, request: AddRequest, reply: AddReply): void;
}

/** Submits, cancels or puts aside the text in a panel's form, without ever losing it. */
export class CommentWriter {
  readonly drafts: CommentDrafts;
  private readonly _socket: WebSocketClient;
  private readonly _panel: Panel;
  private readonly _life: AbortSignal;
  private _isSending = false;

  constructor(form: CommentEntryForm, socket: WebSocketClient, panel: Panel, life: AbortSignal) {
    this.drafts = new CommentDrafts(form, panel.target);
    this._socket = socket;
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
   * waits in the form, because the user wouldn't see it in the socket's queue.
   */
  sendSubmitted(): void {
    const draft = this._isReady ? this.drafts.takeSubmitted() : undefined;
    if (draft) this._send(draft);
  }

  private get _isReady(): boolean {
    return this._socket.connectionStarted && !this._isSending;
  }

  private _sendOrWait(): void {
    if (this._isReady) this.sendSubmitted();
    else noticeWaiting();
  }

  private _send(draft: Draft): void {
    hideWaiting();
    const request = toRequest(draft);
    this._isSending = true;
    // After a lost connection, a text that is back in the form is only sent from there: the user may discard it.
    let isBack = false;
    const reply = ask(this._socket, commentMessages, 'add-comment', request, () => !isBack).finally(() => {
      this._isSending = false;
    });
    const late = new Promise<never>((_, fail) => {
      setTimeout(() => fail(new Error(CONNECTION_LOST)), COMMENT_SEND_TIMEOUT);
    });
    Promise.race([reply, late]).catch(({ message }: Error) => {
      if (this._life.aborted) return;
      isBack = true;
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

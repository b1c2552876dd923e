import { ask } from '../../foundation/net/ask.ts';
import { CONNECTION_LOST } from '../../foundation/net/requests.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { type AddReply, type AddRequest, ALL_COMMENTS_THRESHOLD, commentMessages } from './comment-messages.ts';
import { rawText } from './comment-source.ts';

/** Sends comments. If a reply is lost, looks whether the service has the comment, so that none is stored twice. */
export class CommentSender {
  private readonly _socket: WebSocketClient;
  private _isBusy = false;

  constructor(socket: WebSocketClient) {
    this._socket = socket;
  }

  /** Whether a comment could be sent now: there is a connection, and no other comment is being sent. */
  isReady(): boolean {
    return this._socket.connectionStarted && !this._isBusy;
  }

  /**
   * Rejects with the service's error code, or with `CONNECTION_LOST` if the comment has to be sent again. Set
   * `isInDoubt` if the service may have the comment already, from another page or an earlier run of the app.
   */
  async send(request: AddRequest, isInDoubt = false): Promise<AddReply> {
    this._isBusy = true;
    try {
      const found = isInDoubt && (await this._find(request));
      return found || (await ask(this._socket, commentMessages, 'add-comment', request));
    } catch (error) {
      const found = (error as Error).message === CONNECTION_LOST && (await this._find(request));
      if (found) return found;
      throw error;
    } finally {
      this._isBusy = false;
    }
  }

  /** Looks for the comment on the service. If it is there, returns what the reply would have been. */
  private async _find(request: AddRequest): Promise<AddReply | undefined> {
    const { comment, targetId, subId, targetType, targetOpts, editId } = request;
    if (editId) return undefined; // an edit that comes twice does no harm
    const { comments = [], counts } = await ask(this._socket, commentMessages, 'get-comments', {
      targetId,
      subId,
      targetType,
      targetOpts,
      onlyMine: true,
      allForTarget: false,
      setNumOnResponse: true,
      commentThreshold: ALL_COMMENTS_THRESHOLD,
    });
    const isThere = comments.some((own) => rawText(own).trim() === comment.trim());
    return isThere ? (counts ?? { num_comments_all: comments.length, num_comments: comments.length }) : undefined;
  }
}

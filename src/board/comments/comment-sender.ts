import { ask } from '../../foundation/net/ask.ts';
import { CONNECTION_LOST } from '../../foundation/net/requests.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { type AddReply, type AddRequest, ALL_COMMENTS_THRESHOLD, commentMessages } from './comment-messages.ts';
import { rawText } from './comment-source.ts';

/** Sends comments. When a reply is lost, it looks whether the server has the comment, so that none is stored twice. */
export class CommentSender {
  private readonly _socket: WebSocketClient;
  private _isBusy = false;

  constructor(socket: WebSocketClient) {
    this._socket = socket;
  }

  /** Whether a comment would leave at once, and none before it is under way or in doubt. */
  isReady(): boolean {
    return this._socket.connectionStarted && !this._isBusy;
  }

  /**
   * Fails with the server's code, or with `CONNECTION_LOST` when the comment has to be sent again. `isInDoubt` tells that
   * the server may have it from another page or an earlier run of the app.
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

  /** What the server would have replied, if it has the comment. */
  private async _find(request: AddRequest): Promise<AddReply | undefined> {
    const { comment, targetId, subId, targetType, targetOpts, editId } = request;
    if (editId) return undefined; // an edit that comes twice does no harm
    const { comments = [], counts } = await ask(this._socket, commentMessages, 'get-comments', {
      ...{ targetId, subId, targetType, targetOpts },
      ...{ onlyMine: true, allForTarget: false, setNumOnResponse: true },
      commentThreshold: ALL_COMMENTS_THRESHOLD,
    });
    const isThere = comments.some((own) => rawText(own).trim() === comment.trim());
    return isThere ? (counts ?? { num_comments_all: comments.length, num_comments: comments.length }) : undefined;
  }
}

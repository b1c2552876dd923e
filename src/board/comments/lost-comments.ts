import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import {
  type AddReply,
  type AddRequest,
  ALL_COMMENTS_THRESHOLD,
  type ListReply,
  type ListRequest,
} from './comment-messages.ts';
import { rawText } from './comment-source.ts';

/** A comment whose reply went down with its connection. */
interface LostComment {
  request: AddRequest;
  stored(reply: AddReply): void;
}

/** Looks whether the server has the comments whose reply was lost, before their author can send them again. */
export class LostComments {
  private readonly _socket: WebSocketClient;
  private readonly _looked = new Map<string, LostComment>();

  constructor(socket: WebSocketClient) {
    this._socket = socket;
  }

  /** Whether the server still has to say what it has. */
  get isLooking(): boolean {
    return this._looked.size > 0;
  }

  /** Takes a comment that the next connection looks for. An edit that comes twice does no harm. */
  add(comment: LostComment): void {
    if (!comment.request.editId) this._looked.set(uniqueId(), comment);
  }

  /** Call it with each new connection. */
  look(): void {
    for (const [requestId, { request }] of this._looked) {
      const { targetId, subId, targetType, targetOpts } = request;
      const list: ListRequest = {
        ...{ targetId, subId, targetType, targetOpts },
        ...{ onlyMine: true, allForTarget: false, setNumOnResponse: true },
        commentThreshold: ALL_COMMENTS_THRESHOLD,
      };
      this._socket.send({ eventName: 'get-comments', data: { ...list, requestId } });
      this._socket.watchFor('get-comments-result');
    }
  }

  /** Takes the answer to one of its own questions. False when it is none. */
  listed(requestId: string, { comments = [], counts }: ListReply): boolean {
    const lost = this._looked.get(requestId);
    if (!lost) return false;
    this._looked.delete(requestId);
    const isThere = comments.some((comment) => rawText(comment).trim() === lost.request.comment.trim());
    if (isThere) lost.stored(counts ?? { num_comments_all: comments.length, num_comments: comments.length });
    return true;
  }
}

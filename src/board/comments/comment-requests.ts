import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { type SocketClosed, WebSocketClient } from '../../foundation/net/socket.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import type {
  AddReply,
  AddRequest,
  CommentCounts,
  DeleteRequest,
  ListReply,
  ListRequest,
  VoteReply,
  VoteRequest,
} from './comment-messages.ts';
import { LostComments } from './lost-comments.ts';

/** After so many ms without a reply, nobody waits for it any longer. */
export const COMMENT_SEND_TIMEOUT = 10_000;

/** The failure of a comment whose reply stays out. The server may have stored it all the same. */
export const NO_REPLY = 'noReply';

type Reply<Data> = Data & Partial<Record<'requestId' | 'addId' | 'deleteId' | 'errorResult', string>>;

interface Listeners {
  listed(request: ListRequest, reply: ListReply): void;
  /** Gets the replies to the votes of all panels. */
  voted(reply: VoteReply): void;
}

interface AddOutcome {
  /** Can still follow a failure with `NO_REPLY`. */
  stored(reply: AddReply): void;
  failed(code: string): void;
}

interface PendingAdd extends AddOutcome {
  request: AddRequest;
  /** Runs until the comment has been stored or has failed. */
  timer?: ReturnType<typeof setTimeout> | undefined;
}

const log = new Logger('comments');

/** One panel's side of the comment messages. All panels share the socket, so it picks out its own replies. */
export class CommentRequests {
  private readonly _socket: WebSocketClient;
  private readonly _listeners: Listeners;
  private readonly _adds = new Map<string, PendingAdd>();
  private readonly _lost: LostComments;
  private readonly _deletes = new Map<string, (counts: CommentCounts) => void>();
  private _inFlight: { request: ListRequest; requestId: string } | undefined;
  private _queued: ListRequest | undefined;
  /** Runs while the request in flight holds others back. */
  private _holding: ReturnType<typeof setTimeout> | undefined;

  constructor(listeners: Listeners, life: AbortSignal) {
    this._listeners = listeners;
    const handlers = [
      { eventName: 'get-comments-result', handler: this._listReplied.bind(this) },
      { eventName: 'add-comment-result', handler: this._addReplied.bind(this) },
      { eventName: 'delete-comment-result', handler: this._deleteReplied.bind(this) },
      { eventName: 'comment-vote-result', handler: listeners.voted },
      { eventName: 'socket-closed', handler: this._disconnected.bind(this) },
      { eventName: 'connectionStarted', handler: () => this._lost.look() },
    ];
    this._socket = WebSocketClient.init(handlers);
    this._lost = new LostComments(this._socket);
    onEnd(life, () => {
      this._socket.unregisterHandlers(handlers);
      clearTimeout(this._holding);
      for (const { timer } of this._adds.values()) clearTimeout(timer);
    });
  }

  /** Whether a comment would leave at once, and none before it is in doubt. */
  isConnected(): boolean {
    return this._socket.connectionStarted && !this._lost.isLooking;
  }

  /** Asks for a list. Of the requests that are made while one is in flight, only the last is sent and answered. */
  list(request: ListRequest): void {
    // A request that gives way must not take the counts with it.
    const before = this._holding ? (this._queued ?? this._inFlight?.request) : undefined;
    this._queued = before?.setNumOnResponse ? { ...request, setNumOnResponse: true } : request;
    if (!this._holding) this._sendQueued();
  }

  add(request: AddRequest, outcome: AddOutcome): void {
    const addId = uniqueId();
    const pending: PendingAdd = {
      ...outcome,
      request,
      timer: setTimeout(() => fail(pending, NO_REPLY), COMMENT_SEND_TIMEOUT),
    };
    this._adds.set(addId, pending);
    this._socket.send({ eventName: 'add-comment', data: { ...request, addId } });
  }

  delete(request: DeleteRequest, deleted: (counts: CommentCounts) => void): void {
    const deleteId = uniqueId();
    this._deletes.set(deleteId, deleted);
    this._socket.send({ eventName: 'delete-comment', data: { ...request, deleteId } });
  }

  vote(commentId: string, vote: 1 | -1, targetType: number | undefined): void {
    const data: VoteRequest = { commentId, vote, targetType };
    this._socket.send({ eventName: 'comment-vote', data });
  }

  private _sendQueued(): void {
    clearTimeout(this._holding);
    this._holding = undefined;
    const request = this._queued;
    if (!request) return;
    const requestId = uniqueId();
    this._queued = undefined;
    this._inFlight = { request, requestId };
    this._holding = setTimeout(() => this._sendQueued(), COMMENT_SEND_TIMEOUT);
    this._socket.send({ eventName: 'get-comments', data: { ...request, requestId } });
  }

  private _listReplied(reply: Reply<ListReply>): void {
    if (this._lost.listed(reply.requestId ?? '', reply)) return;
    if (!this._inFlight || reply.requestId !== this._inFlight.requestId) return;
    const { request } = this._inFlight;
    const isOvertaken = this._queued !== undefined;
    this._inFlight = undefined;
    this._sendQueued();
    if (reply.errorResult) log.warn(reply.errorResult, 'got no comments');
    else if (!isOvertaken) this._listeners.listed(request, reply);
  }

  private _addReplied(reply: Reply<AddReply>): void {
    const pending = take(this._adds, reply.addId);
    if (!pending) return;
    if (reply.errorResult) fail(pending, reply.errorResult);
    else {
      clearTimeout(pending.timer);
      pending.stored(reply);
    }
  }

  private _deleteReplied(reply: Reply<CommentCounts>): void {
    const deleted = take(this._deletes, reply.deleteId);
    if (deleted && reply.errorResult) log.warn(reply.errorResult, 'comment not deleted');
    else deleted?.(reply);
  }

  /** No reply outlives its connection. A list is asked for again; a comment its author sends again, if it was lost. */
  private _disconnected({ wasStarted }: SocketClosed): void {
    for (const pending of this._adds.values()) {
      this._lost.add(pending);
      fail(pending, NO_REPLY);
    }
    this._adds.clear();
    if (!wasStarted || !this._inFlight) return;
    this._queued ??= this._inFlight.request;
    this._sendQueued();
  }
}

function take<Value>(waiting: Map<string, Value>, id = ''): Value | undefined {
  const value = waiting.get(id);
  waiting.delete(id);
  return value;
}

/** A comment fails only once. */
function fail(pending: PendingAdd, code: string): void {
  if (!pending.timer) return;
  clearTimeout(pending.timer);
  pending.timer = undefined;
  pending.failed(code);
}

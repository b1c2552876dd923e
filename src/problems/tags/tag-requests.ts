import { onMessage } from '../../foundation/net/element-socket.ts';
import type { SocketClosed, WebSocketClient } from '../../foundation/net/socket.ts';
import { runningTime } from '../../foundation/time/running-time.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import type { TagRecord, TagsReply, TagsRequest, Vote, VoteReply } from './tag-messages.ts';

/** After so many ms without a reply, a request no longer holds back the next one. */
export const TAGGING_SEND_TIMEOUT = 10_000;

interface Listeners {
  targetType(): number;
  listed(reply: TagsReply): void;
  /** Gets the tags once the last vote has been answered: those after the last that was accepted. */
  voted(vote: Vote, tags: TagRecord[]): void;
  refused(vote: Vote, reply: VoteReply): void;
  /** The connection went before a reply came. */
  lost(): void;
}

/** One panel's side of the tags' messages. All panels share the socket, so it picks out its own replies. */
export class TagRequests {
  private readonly _socket: WebSocketClient;
  private readonly _listeners: Listeners;
  /** Those without a reply, by their ids. */
  private readonly _votes = new Map<string, Vote>();
  private _lastVoteId = '';
  /** The tags after the newest vote that was accepted, until the last one has been answered, too. */
  private _accepted: { vote: Vote; tags: TagRecord[] } | undefined;
  /** When the unanswered question for tags was sent; 0 for none. */
  private _askedAt = 0;
  private _pending: TagsRequest | undefined;

  constructor(socket: WebSocketClient, listeners: Listeners, life: AbortSignal) {
    this._socket = socket;
    this._listeners = listeners;
    onMessage(socket, 'get-tags-result', (reply: TagsReply) => this._listed(reply), life);
    onMessage(socket, 'tag-vote-result', (reply: VoteReply) => this._voted(reply), life);
    onMessage(socket, 'socket-closed', (closed: SocketClosed) => this._closed(closed), life);
  }

  /** Asks for tags. Of the questions that come while one is unanswered, only the last is sent, after the answer. */
  list(request: TagsRequest): void {
    if (this._askedAt && runningTime() - this._askedAt < TAGGING_SEND_TIMEOUT) {
      this._pending = request;
      return;
    }
    this._askedAt = runningTime();
    this._pending = undefined;
    this._socket.send({ eventName: 'get-tags', data: request });
  }

  vote(vote: Vote): void {
    const tagVoteId = uniqueId();
    this._lastVoteId = tagVoteId;
    this._votes.set(tagVoteId, vote);
    this._socket.send({ eventName: 'tag-vote', data: { ...vote, tagVoteId } });
  }

  private _listed(reply: TagsReply): void {
    if (reply.errorResult || reply.targetType !== this._listeners.targetType()) return;
    const next = this._pending;
    this._askedAt = 0;
    if (next) this.list(next);
    else this._listeners.listed(reply);
  }

  /** A refusal may come without the vote's id: then it is the oldest one's. */
  private _voted(reply: VoteReply): void {
    const id = reply.tagVoteId ?? [...this._votes.keys()][0] ?? '';
    const vote = this._votes.get(id);
    if (!vote) return;
    const isOvertaken = !this._votes.has(this._lastVoteId);
    this._votes.delete(id);
    if (reply.errorResult) this._listeners.refused(vote, reply);
    else if (!isOvertaken) this._accepted = { vote, tags: reply.tags ?? [] };
    if (id !== this._lastVoteId || !this._accepted) return;
    this._listeners.voted(this._accepted.vote, this._accepted.tags);
    this._accepted = undefined;
  }

  /** What had not left yet still waits for the next connection. */
  private _closed({ wasStarted }: SocketClosed): void {
    if (!wasStarted || (!this._askedAt && this._votes.size === 0)) return;
    this._votes.clear();
    this._accepted = undefined;
    this._askedAt = 0;
    this._pending = undefined;
    this._listeners.lost();
  }
}

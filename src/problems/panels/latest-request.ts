import { onMessage } from '../../foundation/net/element-socket.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { uniqueId } from '../../foundation/util/ids.ts';

/** A request that is made again and again, and whose replies don't say what they are about: only the last one counts. */
export class LatestRequest<Question extends object, Reply extends object> {
  private readonly _socket: WebSocketClient;
  private readonly _eventName: string;
  private _unanswered: string[] = [];
  private _wanted: string | undefined;

  /** `take` gets the reply, or nothing when the connection is lost before it. */
  constructor(socket: WebSocketClient, eventName: string, take: (reply?: Reply) => void, life: AbortSignal) {
    this._socket = socket;
    this._eventName = eventName;
    const answered = (reply: Reply & { requestId?: string }) => {
      const id = reply.requestId ?? this._unanswered[0]; // a server that repeats no id answers in order
      this._unanswered = this._unanswered.filter((other) => other !== id);
      if (!this._wanted || id !== this._wanted) return;
      this.forget();
      take(reply);
    };
    const closed = () => {
      this._unanswered = [];
      if (this._wanted) take();
    };
    onMessage(socket, `${eventName}-result`, answered, life);
    onMessage(socket, 'socket-closed', closed, life);
  }

  send(question: Question): void {
    const requestId = uniqueId();
    this._wanted = requestId;
    this._unanswered.push(requestId);
    this._socket.send({ eventName: this._eventName, data: { ...question, requestId } });
  }

  /** Drops the reply that is on its way. */
  forget(): void {
    this._wanted = undefined;
  }
}

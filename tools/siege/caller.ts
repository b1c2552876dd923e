import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { WebSocket } from 'ws';

type Reply = Record<string, unknown>;

interface Question {
  answer(reply: Reply): void;
  fail(reason: Error): void;
}

/** A device that uses the service. Requests that the service refuses reject with the reason. */
export class Caller {
  /** How many requests it has made, and how many were refused. */
  calls = 0;
  refused = 0;
  readonly url: string;
  private readonly _packs: boolean;
  private readonly _cookies = new Map<string, string>();
  /** The questions without a reply, by their ids. The oldest is first. */
  private readonly _questions = new Map<unknown, Question>();
  private _line: Promise<WebSocket> | undefined;

  /** Without a session id, it is a guest's. With `packs`, it compresses its messages, as browsers do. */
  constructor(url: string, sid = '', packs = true) {
    this.url = url;
    this._packs = packs;
    this._cookies.set('vovo2.sid', sid);
  }

  /** Sends a message and waits for its reply. */
  ask(eventName: string, data: object = {}): Promise<Reply> {
    return this._count(async () => {
      this._line ??= this._openLine();
      const line = await this._line;
      const promiseQueueId = randomUUID();
      const reply = new Promise<Reply>((answer, fail) => this._questions.set(promiseQueueId, { answer, fail }));
      line.send(JSON.stringify({ eventName, data: { ...data, promiseQueueId } }));
      return reply;
    });
  }

  /** Posts a record. */
  post(path: string, data: object = {}): Promise<Reply> {
    return this._count(async () => {
      const headers = { ...this.headers, 'content-type': 'application/json' };
      const reply = await fetch(new URL(path, this.url), { method: 'POST', headers, body: JSON.stringify(data) });
      for (const cookie of reply.headers.getSetCookie()) {
        const [name = '', value = ''] = cookie.split(/[=;]/);
        this._cookies.set(name, value);
      }
      return reply.json() as Promise<Reply>;
    });
  }

  /** Loads a file. */
  load(path: string): Promise<Reply> {
    return this._count(async () => {
      const reply = await fetch(new URL(path, this.url), { headers: this.headers });
      const { byteLength } = await reply.arrayBuffer();
      return reply.ok ? { byteLength } : { error: reply.status };
    });
  }

  /** Opens one more connection, on which nobody listens. */
  connect(path = '/ws/'): Promise<WebSocket> {
    return this._count(async () => {
      const connection = new WebSocket(new URL(path, this.url.replace('http', 'ws')), {
        headers: this.headers,
        perMessageDeflate: this._packs && { threshold: 0 },
      });
      await once(connection, 'open');
      return connection.on('error', () => {}); // the service may cut it
    });
  }

  /** Sends a frame on a connection that `connect` has opened. */
  say(connection: WebSocket, frame: string): void {
    this.calls++;
    connection.send(frame);
  }

  /** Ends the connection that `ask` has opened. */
  leave(): void {
    void this._line?.then((line) => line.terminate());
  }

  get sid(): string | undefined {
    return this._cookies.get('vovo2.sid');
  }

  get headers() {
    return { cookie: Array.from(this._cookies, ([name, value]) => `${name}=${value}`).join('; ') };
  }

  private async _openLine(): Promise<WebSocket> {
    const line = await this.connect();
    line.on('message', (frame) => {
      const { eventName, data } = JSON.parse(String(frame));
      // The refusal of an unreadable message doesn't name it, so it goes to the oldest question.
      const id = eventName === 'error' ? this._questions.keys().next().value : data.promiseQueueId;
      this._questions.get(id)?.answer(data);
      this._questions.delete(id);
    });
    return line.on('close', () => {
      this._line = undefined;
      for (const { fail } of this._questions.values()) fail(new Error('the connection was cut'));
      this._questions.clear();
    });
  }

  private async _count<Result extends object>(request: () => Promise<Result>): Promise<Result> {
    this.calls++;
    try {
      const reply = await request();
      const { errorResult, error, errors } = reply as Reply;
      const reason = errorResult ?? error ?? errors;
      if (reason) throw new Error(JSON.stringify(reason));
      return reply;
    } catch (error) {
      this.refused++;
      throw error;
    }
  }
}

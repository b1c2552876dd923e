import { onTestFinished, vi } from 'vitest';
import type { Envelope } from './frames.ts';
import { QUEUE_ID } from './requests.ts';
import { WebSocketClient } from './socket.ts';

/** A connection for a page test that plays the server. Until the test ends, `WebSocketClient.init` gives its client. */
export class ScriptedSocket {
  readonly client: WebSocketClient;
  /** What has been sent so far. */
  readonly messages: Envelope[] = [];
  private readonly _connection = {
    readyState: WebSocket.OPEN,
    send: (frame: string) => this.messages.push(JSON.parse(frame)),
    close: () => {},
    // Another number at each reading, as if data were being sent. Otherwise, after 15 s of silence, the client of an
    // earlier test would connect again, and get this connection.
    get bufferedAmount() {
      return performance.now();
    },
  } as unknown as WebSocket;

  constructor() {
    const connection = this._connection;
    vi.stubGlobal('WebSocket', new Proxy(WebSocket, { construct: () => connection }));
    this.client = WebSocketClient.init([], { alwaysNew: true, sendHeartbeat: false });
    vi.spyOn(WebSocketClient, 'getGlobalSocket').mockReturnValue(this.client);
    this.connect();
    onTestFinished(() => {
      this.client.close();
      vi.restoreAllMocks();
      vi.unstubAllGlobals();
    });
  }

  /** The data of the messages of that name so far, without the numbers that questions carry. */
  sent(eventName: string): Record<string, unknown>[] {
    const named = this.messages.filter((message) => message.eventName === eventName);
    return named.map(({ data }) => {
      const { [QUEUE_ID]: _, ...fields } = data as Record<string, unknown>;
      return fields;
    });
  }

  tell(eventName: string, data: object): void {
    this._connection.onmessage?.(new MessageEvent('message', { data: JSON.stringify({ eventName, data }) }));
  }

  /** Answers the last message of that name. The reply repeats its fields, the ids among them. */
  answer(eventName: string, data: object = {}): void {
    const last = this.messages.findLast((message) => message.eventName === eventName);
    this.tell(`${eventName}-result`, { ...(last?.data as object), ...data });
  }

  connect(): void {
    this._connection.onopen?.(new Event('open'));
    this.tell('connectionStarted', {});
  }

  disconnect(code = 1000): void {
    this._connection.onclose?.(new CloseEvent('close', { code }));
  }
}

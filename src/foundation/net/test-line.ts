import { once } from 'node:events';
import { vi } from 'vitest';
import { WebSocket } from 'ws';
import type { Answer } from '../../../service/answers.ts';
import type { Service } from '../../../service/server.ts';
import { startWithoutProblems } from '../../../service/test-client.ts';
import { WebSocketClient } from './socket.ts';

/** Nothing listens here. */
const DEAD_ADDRESS = 'ws://127.0.0.1:1/ws/';

/**
 * Real connections to the local service, which answers "ask" and "mark" with their `id`, and "long" with 1 MB. The clock
 * stands still until a test moves it, and tests wait for events only: no result depends on the speed of the machine.
 */
export class TestLine {
  readonly service: Service;
  /** What the service has acted upon, such as "ask 1". */
  readonly served: string[];
  /** The frames that clients have handed to a connection. */
  readonly sent: string[] = [];
  readonly connections: WebSocket[] = [];
  /** While it is true, new connections are refused. */
  offline = false;
  private readonly _clients: WebSocketClient[] = [];

  private constructor(service: Service, served: string[]) {
    this.service = service;
    this.served = served;
    const line = this;
    vi.stubGlobal(
      'WebSocket',
      class extends WebSocket {
        constructor(url: string) {
          super(line.offline ? DEAD_ADDRESS : url);
          line.connections.push(this);
        }
        override send(frame: string): void {
          line.sent.push(frame);
          super.send(frame);
        }
      },
    );
  }

  static async start(): Promise<TestLine> {
    const served: string[] = [];
    const echo = (name: string): [string, Answer] => [
      name,
      ({ data: { id } }) => {
        served.push(`${name} ${id}`);
        return { id };
      },
    ];
    const long: [string, Answer] = ['long', () => ({ text: 'x'.repeat(1_000_000) })];
    const service = await startWithoutProblems({
      answers: [echo('ask'), echo('mark'), long, ['sync', () => ({ ok: true })]],
    });
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance'] });
    vi.spyOn(console, 'error').mockImplementation(() => {});
    return new TestLine(service, served);
  }

  /** A client that has begun to connect. */
  connect(options?: Parameters<typeof WebSocketClient.init>[1]): WebSocketClient {
    const { hostname: wsHost, port } = new URL(this.service.url);
    const client = WebSocketClient.init([], { wsHost, port: Number(port), ssl: false, alwaysNew: true, ...options });
    this._clients.push(client);
    return client;
  }

  /** Tears the newest connection off, and waits until its client knows. */
  async cut(): Promise<void> {
    const connection = this.connections.at(-1);
    connection?.terminate();
    if (connection) await once(connection, 'close');
  }

  async end(): Promise<void> {
    for (const client of this._clients) client.close();
    await this.service.close();
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  }
}

/** The data of the next message of that name. */
export function next(socket: WebSocketClient, eventName: string): Promise<unknown> {
  return new Promise((resolve) => socket.registerHandler(eventName, resolve));
}

/** The data of all messages of that name from now on. */
export function collect(socket: WebSocketClient, eventName: string): unknown[] {
  const heard: unknown[] = [];
  socket.registerHandler(eventName, (data) => heard.push(data));
  return heard;
}

/** Waits until the service has seen all that was sent so far, and its prompt replies have arrived. */
export async function roundTrip(socket: WebSocketClient): Promise<void> {
  await socket.sendQueuedPromise({}, 'sync');
}

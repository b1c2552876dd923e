import { onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { CloudEngine } from '../../src/analysis/engine/cloud-engine.ts';
import { WebSocketClient } from '../../src/foundation/net/socket.ts';
import type { Service } from '../server.ts';
import { startWithoutProblems } from '../test-client.ts';

/** A service whose engines the tests ask with the app's own client. */
export class TestRoom {
  /** Everybody's connections, in the order in which they were made. */
  readonly connections: WebSocket[] = [];
  readonly service: Service;

  private constructor(service: Service) {
    this.service = service;
    const { connections } = this;
    const address = `${service.url.replace('http', 'ws')}/ws/`;
    vi.stubGlobal(
      'WebSocket',
      class extends WebSocket {
        constructor() {
          super(address);
          connections.push(this);
        }
      },
    );
    WebSocketClient.DEFAULT_RECONNECT_TIME = 50;
  }

  static async open(): Promise<TestRoom> {
    return new TestRoom(await startWithoutProblems());
  }

  /** The client of a user, for the running test. */
  async enter(name: string, quota = 0): Promise<CloudEngine> {
    const { sid } = await this.service.signIn(name);
    const engine = new CloudEngine({
      host: 'engines.example',
      port: 443,
      username: name,
      sessionType: 'new',
      testId: sid,
      quota,
    });
    onTestFinished(() => engine.destroy());
    return engine;
  }

  async close(): Promise<void> {
    await this.service.close();
    vi.unstubAllGlobals();
  }
}

/** The data of the next event of that name. */
export const next = <Name extends Parameters<CloudEngine['on']>[0]>(engine: CloudEngine, name: Name) =>
  new Promise((done) => engine.on(name, done));

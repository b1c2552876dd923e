import '../trees/opening-tree-ui.ts';
import '../trees/repertoire-tree-ui.ts';
import { vi } from 'vitest';
import type { Answer, Call } from '../../../service/answers.ts';
import type { Comments } from '../../../service/comments/comments.ts';
import { openingAnswers } from '../../../service/openings/opening-answers.ts';
import { findMoves, Repertoires } from '../../../service/openings/repertoires.ts';
import { Store } from '../../../service/storage/store.ts';
import { fill, html } from '../../foundation/markup.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import type { OpeningTreeUI } from '../trees/opening-tree-ui.ts';
import type { RepertoireTreeUI } from '../trees/repertoire-tree-ui.ts';
import { RepertoireController } from './repertoire-controller.ts';
import { RepertoireData } from './repertoire-data.ts';

const USER = 1;
/** The devices connect when the test says so. */
const NEVER = 2 ** 31 - 1;
/** The service runs in the page here, which lacks this function of Node.js. */
Object.assign(globalThis, { setImmediate: (run: () => void) => setTimeout(run) });

/** What the service does with messages about one user's repertoires, within the page. */
export class TestService {
  private readonly _repertoires: Repertoires;
  private readonly _answers: Record<string, Answer>;
  private readonly _replacesLearning: boolean;

  /** With `replacesLearning`, new learning data of a move replaces the stored data instead of being merged with it. */
  constructor({ replacesLearning = false } = {}) {
    const store = new Store();
    const comments = {
      openingNotes: () => [],
      *addOpeningNotes() {
        yield;
        return true;
      },
    } as unknown as Comments;
    this._repertoires = new Repertoires(store, () => {});
    this._answers = openingAnswers(this._repertoires, store, comments);
    this._replacesLearning = replacesLearning;
  }

  /** When the answers to a move were given, the earliest first; nothing when no repertoire has the move any more. */
  answersTo(name: string): number[] | undefined {
    const at = name.lastIndexOf(' ');
    const moves = this._repertoires.of(USER).positions[name.slice(0, at)] ?? [];
    const move = moves.find(({ lalg }) => lalg === name.slice(at + 1));
    return move && (move.ld?.history ?? []).map(({ t }) => t).sort((a, b) => a - b);
  }

  /** Acts upon a frame. Gives the frame of its reply. */
  async answer(frame: string): Promise<string> {
    const { eventName, data } = JSON.parse(frame);
    if (this._replacesLearning && eventName === 'ot-update-learning-data') {
      const ids = new Set<number>(data.moves.map((move: { move_id?: number }) => move.move_id));
      for (const move of findMoves(this._repertoires.of(USER), ids)) delete move.ld;
    }
    let reply: unknown = await this._answers[eventName]?.({ data, session: { userId: USER } } as Call);
    while (typeof reply === 'function') reply = await reply(); // long work ends with what is still to be done
    const { promiseQueueId } = data;
    return JSON.stringify({ eventName: `${eventName}-result`, data: { promiseQueueId, ...(reply as object) } });
  }
}

/** One of the user's devices. Its line carries a frame when the test says so, and can lose it. */
export class TestDevice {
  controller!: RepertoireController;
  data!: RepertoireData;
  /** Whether the app has loaded its repertoires. */
  private _isReady = false;
  private readonly _name: string;
  private readonly _service: TestService;
  private readonly _place = document.body.appendChild(document.createElement('main'));
  private _client!: WebSocketClient;
  private _connection: WebSocket | undefined;
  private readonly _requests: string[] = [];
  private readonly _replies: string[] = [];

  constructor(name: string, service: TestService) {
    this._name = name;
    this._service = service;
    WebSocketClient.DEFAULT_RECONNECT_TIME = NEVER;
    this.start();
  }

  get isOnline(): boolean {
    return this._connection?.readyState === WebSocket.OPEN;
  }

  /** Closes the app if it is open, and starts it with a new connection. */
  start(): void {
    this.close();
    fill(this._place, html`<repertoire-tree></repertoire-tree><opening-tree></opening-tree>`);
    const [repTreeUI, openingTreeUI] = [...this._place.children] as [RepertoireTreeUI, OpeningTreeUI];
    this._withLine(() => {
      this._client = WebSocketClient.init([], { alwaysNew: true, sendHeartbeat: false });
    });
    // The name stands for the device's own storage.
    this.data = new RepertoireData(this._client, false, this._name);
    this.controller = new RepertoireController({
      websocket: this._client,
      repData: this.data,
      openingUI: { train: () => {}, trainBranch: () => {} },
      repTreeUI,
      openingTreeUI,
    });
    this._isReady = false;
    const { controller } = this;
    void controller.restoreData().then((isReady) => {
      if (controller !== this.controller) return;
      this._isReady = isReady;
      controller.setCurrentRepertoire(controller.getCurrentRepertoire()); // as the trainer does
    });
    this._begin();
  }

  close(): void {
    this.cut();
    this._client?.close();
    for (const part of this._place.children) (part as RepertoireTreeUI).destroy();
  }

  /** Loses what is on its way, in both directions. */
  cut(): void {
    const connection = this._connection;
    this._connection = undefined;
    this._requests.length = 0;
    this._replies.length = 0;
    if (!connection) return;
    Object.assign(connection, { readyState: WebSocket.CLOSED });
    connection.onclose?.(new CloseEvent('close', { code: 1000 }));
  }

  connect(): void {
    if (this.isOnline) return;
    this._withLine(() => this._client.open());
    this._begin();
  }

  /** Lets the oldest request reach the service. False when there is none. */
  async request(): Promise<boolean> {
    const frame = this._requests.shift();
    if (frame) this._replies.push(await this._service.answer(frame));
    return frame !== undefined;
  }

  /** Lets the oldest reply reach the device. */
  reply(): boolean {
    const frame = this._replies.shift();
    if (frame) this._connection?.onmessage?.(new MessageEvent('message', { data: frame }));
    return frame !== undefined;
  }

  /** Lets everything arrive, also what follows from it. */
  async settle(): Promise<void> {
    this.connect();
    for (let quiet = 0; quiet < 3 || !this._isReady; quiet++) {
      while ((await this.request()) || this.reply()) quiet = 0;
      await new Promise((done) => setTimeout(done, 1));
    }
  }

  private _withLine(open: () => void): void {
    const requests = this._requests;
    const connection = { readyState: WebSocket.OPEN, send: (frame: string) => requests.push(frame), close: () => {} };
    this._connection = connection as unknown as WebSocket;
    vi.stubGlobal('WebSocket', new Proxy(WebSocket, { construct: () => connection }));
    open();
    vi.unstubAllGlobals();
  }

  private _begin(): void {
    this._connection?.onopen?.(new Event('open'));
    const started = JSON.stringify({ eventName: 'connectionStarted', data: {} });
    this._connection?.onmessage?.(new MessageEvent('message', { data: started }));
  }
}

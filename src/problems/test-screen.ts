import '../styles/app.css';
import './chess-tactics.ts';
import './panels/panel-elements.ts';
import './chess-endgames.ts';
import { onTestFinished, vi } from 'vitest';
import { fill, html } from '../foundation/markup.ts';
import { QUEUE_ID, RequestError } from '../foundation/net/requests.ts';
import { WebSocketClient } from '../foundation/net/socket.ts';
import { topBar } from '../shell/frame/top-bar.ts';
import { featureMarkup } from '../shell/views/feature-markup.ts';
import type { ChessProblems } from './chess-problems.ts';
import { endgames, tactics } from './feature.ts';
import type { ProblemRecord } from './records.ts';
import type { ProblemScreenConfig } from './screen/screen-config.ts';

type Message = { eventName: string; data: unknown };
type Attributes = Record<string, string>;

const IN_APP = { mobile: 'true' };

/** A problem screen below the app's top bar, for a test that plays both the solver and the server, and turns the clock. */
export class ScreenDriver {
  readonly screen: ChessProblems;
  /** Called for each request. By default, the request waits for `deliver` or `answer`. */
  readonly answerRequest = vi.fn(
    (_data: unknown, eventName: string): Promise<unknown> =>
      new Promise((resolve, reject) => this._waiting.push({ eventName, resolve, reject })),
  );
  /** The oldest first. */
  private readonly _waiting: { eventName: string; resolve(data: object): void; reject(error: Error): void }[] = [];
  private readonly _name: string;
  private readonly _socket: WebSocketClient;
  private readonly _sent: Message[] = [];

  /** `place` holds the attributes that say where the screen stands: in the app, unless told otherwise. */
  static async open(
    type: 'tactics' | 'endgames',
    conf: ProblemScreenConfig = {},
    place: Attributes = IN_APP,
  ): Promise<ScreenDriver> {
    const driver = new ScreenDriver(type, conf, place);
    await driver.wait(0);
    return driver;
  }

  private constructor(type: 'tactics' | 'endgames', conf: ProblemScreenConfig, place: Attributes) {
    vi.useFakeTimers();
    vi.stubGlobal(
      'WebSocket',
      class {
        close() {}
      },
    );
    this._name = type.slice(0, -1);
    this._socket = WebSocketClient.init([], { alwaysNew: true });
    const send = (data: unknown, eventName: string) => {
      const { [QUEUE_ID]: _, ...fields } = data as Record<string, unknown>;
      this._sent.push({ eventName, data: fields });
      return this.answerRequest(fields, eventName) as Promise<never>;
    };
    vi.spyOn(this._socket, 'sendQueuedPromise').mockImplementation(send);
    vi.spyOn(WebSocketClient, 'initSocket').mockReturnValue(this._socket);
    const attributes = {
      ...place,
      'data-id': type,
      'attribute-controller-id': type,
      'board-disable-sound': 'true',
    };
    const bar = place.mobile && html`${topBar()}${{ tactics, endgames }[type].bar?.()}`;
    fill(document.body, html`${bar}${featureMarkup(`chess-${type}`, attributes, conf)}`);
    this.screen = document.querySelector(`chess-${type}`) as ChessProblems;
    onTestFinished(() => {
      this.screen.destroy();
      vi.useRealTimers();
      vi.restoreAllMocks();
      vi.unstubAllGlobals();
    });
  }

  /** The data of the messages sent so far. `verb` is the first word of their name: "get", "mark", "check". */
  sent(verb: string): unknown[] {
    return this.messages(`${verb}-${this._name}`);
  }

  /** The data of the messages with this name that were sent so far. */
  messages(name: string): unknown[] {
    return this._sent.filter(({ eventName }) => eventName === name).map(({ data }) => data);
  }

  /** Sends a message to the screen. A reply goes to the oldest request that waits for it. */
  async deliver(eventName: string, data: object): Promise<void> {
    const place = this._waiting.findIndex((request) => `${request.eventName}-result` === eventName);
    const [request] = place < 0 ? [] : this._waiting.splice(place, 1);
    const { errorResult } = data as { errorResult?: string };
    if (errorResult) request?.reject(new RequestError(errorResult, { ...data }));
    else request?.resolve(data);
    this._socket.deliver(eventName, data);
    await this.wait(0);
  }

  answer(verb: string, data: object): Promise<void> {
    return this.deliver(`${verb}-${this._name}-result`, data);
  }

  /** Asks for the next problem and gets this one, as number 7. */
  async load(record: ProblemRecord): Promise<void> {
    this.screen.getProblem();
    await this.answer('get', { problemInfo: { problem_id: 7, problem_set_id: 1, n: 'k3', prevmove: true, ...record } });
  }

  async wait(ms: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(ms);
  }

  /** Opens the screen's view, or another one. */
  async see(isInSight: boolean): Promise<void> {
    this.screen.style.display = isInSight ? '' : 'none';
    await new Promise((drawn) => new ResizeObserver(drawn).observe(document.body)); // a real frame
    await this.wait(0);
  }

  /** Plays moves such as "e2e4 d2d4" by taps, each after the board has come to rest. */
  async play(moves: string): Promise<void> {
    for (const move of moves.split(' ')) {
      this.screen.board.cancelMovesAndAnims();
      for (const square of [move.slice(0, 2), move.slice(2, 4)]) this.tap(`[data-square-id=${square}]`);
      this.screen.board.cancelMovesAndAnims();
      await this.wait(0);
    }
  }

  tap(selector: string): void {
    const target = document.querySelector(selector) as Element;
    const { left, top, width, height } = target.getBoundingClientRect();
    const press = { bubbles: true, pointerId: 1, clientX: left + width / 2, clientY: top + height / 2 };
    for (const type of ['pointerdown', 'pointerup']) target.dispatchEvent(new PointerEvent(type, press));
  }

  /** Whether the screen has not hidden something. */
  offers(selector: string): boolean {
    return document.querySelector(selector)?.closest('.ov-hidden') === null;
  }

  /** The text that shows in an element. Blanks don't count: some are only distances. */
  text(selector: string): string {
    const copy = document.querySelector(selector)?.cloneNode(true) as Element | undefined;
    for (const hidden of copy?.querySelectorAll('.ov-hidden') ?? []) hidden.remove();
    return copy?.textContent.replace(/\s+/g, '') ?? '';
  }
}

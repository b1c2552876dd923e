import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill } from '../../foundation/markup.ts';
import { ask, hear } from '../../foundation/net/ask.ts';
import { onMessage } from '../../foundation/net/element-socket.ts';
import { LatestReply } from '../../foundation/net/latest-reply.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { runningTime } from '../../foundation/time/running-time.ts';
import { HOUR, SECOND } from '../../foundation/time/units.ts';
import type { StartData } from '../start/load-data.ts';
import { linesOf } from './waiting-list.ts';
import { type WaitingKind, waitingMessages } from './waiting-messages.ts';

const log = new Logger('waiting');
/**
 * How long the home view ignores taps after a change. A tap could have been meant for something that has just moved.
 */
const SETTLE_MS = 300;
/**
 * The minimum time between two requests for the list. Otherwise, somebody who sends and withdraws challenges all the
 * time could keep the home view locked.
 */
const REST_MS = 2 * SECOND;

/** Keeps the home view's list of what waits for the user up to date, also after a lost connection. */
export function followWaiting(list: Element, { data, port }: StartData, life: AbortSignal): void {
  const socket = WebSocketClient.init([], { port });
  const latest = new LatestReply();
  let shown = String(linesOf(data.waiting));
  const show = ({ waiting }: { waiting: WaitingKind[] }) => {
    const lines = linesOf(waiting);
    if (String(lines) === shown) return;
    shown = String(lines);
    fill(list, lines);
    list.parentElement?.animate({ pointerEvents: ['none', 'none'] }, SETTLE_MS);
  };
  let askedAt = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const renewIn = (ms: number) => {
    clearTimeout(timer);
    timer = setTimeout(renew, ms);
  };
  const renew = () => {
    askedAt = runningTime();
    renewIn(HOUR); // the service doesn't tell when moves of a repertoire become due
    const reply = ask(socket, waitingMessages, 'get-waiting', {});
    latest.of(reply).then(show, (error) => log.warn(error, 'unknown what waits'));
  };
  // Also at the first connection, because the app has missed all changes since the start data.
  if (socket.connectionStarted) renew();
  onMessage(socket, 'connectionStarted', renew, life);
  const renewSoon = () => renewIn(Math.max(0, askedAt + REST_MS - runningTime()));
  hear(socket, waitingMessages, 'waiting-changed', renewSoon, life);
  // While a phone sleeps, the timer stands still.
  document.addEventListener('visibilitychange', () => document.hidden || renewSoon(), { signal: life });
  onEnd(life, () => clearTimeout(timer));
}

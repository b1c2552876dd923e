import './waiting-list.css';
import { translateSub } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { ask, hear } from '../../foundation/net/ask.ts';
import { onMessage } from '../../foundation/net/element-socket.ts';
import { LatestReply } from '../../foundation/net/latest-reply.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { onWebSite, siteLink } from '../../foundation/net/web-site.ts';
import { runningTime } from '../../foundation/time/running-time.ts';
import { SECOND } from '../../foundation/time/units.ts';
import { appFeatures } from '../app-feature.ts';
import type { StartData } from '../start/load-data.ts';
import { type WaitingKind, waitingMessages } from './waiting-messages.ts';

const log = new Logger('waiting');
/** So long after a change the home view takes no taps: a finger was on its way to what stood elsewhere. */
const SETTLE_MS = 300;
/** News are looked at only so often: else whoever challenges and withdraws all the time would lock the home view. */
const REST_MS = 2 * SECOND;

/** The words for the first of a kind, with the number of the others. */
export function firstOf({ username: USERNAME, title: TITLE, count }: WaitingKind, text: string): string {
  return translateSub(text, { USERNAME, TITLE }) + (count > 1 ? ` +${count - 1}` : '');
}

/** What waits for the user: a line for each kind, which leads there. */
export function waitingList({ data }: StartData): Markup {
  return html`<ul class="ov-home-waiting" aria-live="polite">${linesOf(data.waiting)}</ul>`;
}

/** Keeps the list up to date, also after the line was broken. */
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
  const renew = () => {
    askedAt = runningTime();
    const reply = ask(socket, waitingMessages, 'get-waiting', {});
    latest.of(reply).then(show, (error) => log.warn(error, 'unknown what waits'));
  };
  // Also at the first connection: news that arose since the start data have reached nobody.
  onMessage(socket, 'connectionStarted', renew, life);
  const changed = () => {
    clearTimeout(timer);
    timer = setTimeout(renew, Math.max(0, askedAt + REST_MS - runningTime()));
  };
  hear(socket, waitingMessages, 'waiting-changed', changed, life);
  onEnd(life, () => clearTimeout(timer));
}

function linesOf(waiting: readonly WaitingKind[] = []): Markup {
  return html`${waiting.map(lineOf)}`;
}

function lineOf(waiting: WaitingKind): Markup | undefined {
  const feature = appFeatures.find((each) => each.waiting?.[waiting.kind]);
  const [text, address = ''] = feature?.waiting?.[waiting.kind]?.(waiting) ?? [];
  if (!text) return undefined;
  const link = feature?.siteSection ? siteLink(onWebSite(address)) : html`href="${address}"`;
  const arrow = html`<span class="material-icons" aria-hidden="true">navigate_next</span>`;
  return html`<li><a ${link}><span>${text}</span>${arrow}</a></li>`;
}

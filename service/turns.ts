import type { IncomingMessage } from 'node:http';
import type { Session } from './accounts/sessions.ts';
import type { PagePlaces } from './http.ts';

/** What a client has used of the processor lately, and the work that waits for its next turns. */
interface Share {
  usedMs: number;
  readonly waiting: (() => void)[];
}

/** After this time, only half of what a client has used still counts. */
const HALF_LIFE_MS = 1000;

const shares = new Map<string, Share>();
let isRunning = false;
let halvedAt = 0;

/**
 * Identifies who answers for the processor time of a request: a user, or all guests at one address, because anybody can
 * become a new guest at any time.
 */
export function clientOf(
  session: Pick<Session, 'userId'> | undefined,
  { socket, headers }: Pick<IncomingMessage, 'socket' | 'headers'>,
  { origin }: Pick<PagePlaces, 'origin'>,
): string {
  if (session?.userId) return String(session.userId);
  // With HTTPS, all requests come from a proxy. It adds the address of its caller behind those that the caller has sent.
  const [told] = (origin?.startsWith('https:') && /[^\s,]+$/.exec(`${headers['x-forwarded-for'] ?? ''}`)) || [];
  const address = told ?? String(socket.remoteAddress);
  // Of an IPv6 address, the second half is the caller's own choice.
  const [start = ''] = address.split('::');
  return `guests at ${address.includes('.') ? address : start.split(':').slice(0, 4).join(':')}`;
}

/**
 * Waits for a turn at the processor. Of all waiting clients, the one that has used the least of it lately is next. So
 * whoever asks for a lot waits for the others, and they don't wait for them.
 */
export function takeTurn(client: string): Promise<void> {
  const share = shares.get(client) ?? { usedMs: 0, waiting: [] };
  shares.set(client, share);
  const turn = new Promise<void>((start) => share.waiting.push(start));
  if (!isRunning) runNext();
  isRunning = true;
  return turn;
}

function runNext(): void {
  let share: Share | undefined;
  let start = 0;
  setImmediate(() => {
    share = leastUsed();
    start = performance.now();
    share?.waiting.shift()?.();
  });
  // Called when everything that the turn has set off is done, but before anything else.
  setImmediate(() => {
    if (share) share.usedMs += performance.now() - start;
    isRunning = [...shares.values()].some(({ waiting }) => waiting.length > 0);
    if (isRunning) runNext();
  });
}

function leastUsed(): Share | undefined {
  const isHalved = performance.now() - halvedAt > HALF_LIFE_MS;
  if (isHalved) halvedAt = performance.now();
  let least: Share | undefined;
  for (const [client, share] of shares) {
    if (isHalved) share.usedMs /= 2;
    if (share.waiting.length > 0) {
      if (!least || share.usedMs < least.usedMs) least = share;
    } else if (share.usedMs < 1) shares.delete(client);
  }
  return least;
}

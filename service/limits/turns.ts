import type { IncomingMessage } from 'node:http';
import type { Session } from '../accounts/sessions.ts';
import type { PagePlaces } from '../net/own-pages.ts';

/**
 * Identifies who answers for processor time: a user by their id, or all guests at one address, because anybody can become
 * a new guest at any time.
 */
export type Client = string;

/** What a client has used of the processor lately, and the work that waits for its next turns. */
interface Share {
  usedMs: number;
  /** Requests come first. Otherwise guests would wait for the long work of all others at their address. */
  readonly requests: (() => void)[];
  readonly slices: (() => void)[];
}

/** After this time, only half of what a client has used still counts. */
const HALF_LIFE_MS = 500;

/** A client that has used less than this needn't wait for a turn, unless its work is known to be long. */
const FREE_MS = 200;

const shares = new Map<Client, Share>();
let isRunning = false;
let halvedAt = 0;

/** Returns who has sent a request. */
export function clientOf(
  session: Pick<Session, 'userId'> | undefined,
  { socket, headers }: Pick<IncomingMessage, 'socket' | 'headers'>,
  { origin }: Pick<PagePlaces, 'origin'>,
): Client {
  if (session?.userId) return String(session.userId);
  // With HTTPS, all requests come from a proxy. It adds the address of its caller behind those that the caller has sent.
  const told = origin?.startsWith('https:') ? String(headers['x-forwarded-for'] ?? '') : '';
  const address = told.slice(told.lastIndexOf(',') + 1).trim() || String(socket.remoteAddress);
  // Of an IPv6 address, the second half is the caller's own choice.
  const [start = ''] = address.split('::');
  return `guests at ${address.includes('.') ? address : start.split(':').slice(0, 4).join(':')}`;
}

/**
 * Does the work for a request: at once for most clients, and in their turn for those who ask for a lot. With `isLong`,
 * everybody waits for a turn. The requests of each client keep their order.
 */
export async function inTurn<Result>(
  client: Client,
  work: () => Result | Promise<Result>,
  isLong = false,
): Promise<Result> {
  forget();
  const share = shareOf(client);
  if (isLong || share.requests.length > 0 || share.usedMs > FREE_MS) {
    await waitIn(share.requests);
    return work();
  }
  const start = performance.now();
  const count = () => {
    share.usedMs += performance.now() - start;
  };
  // Called when everything that the work has set off is done, but before anything else.
  queueMicrotask(() => process.nextTick(count));
  return work();
}

/**
 * Waits for a turn at the processor, for the next slice of long work. The turn goes to the waiting client that has used
 * the least processor time lately. So a client that asks for a lot doesn't hold up the others.
 */
export function takeTurn(client: Client): Promise<void> {
  return waitIn(shareOf(client).slices);
}

/** The same for the next part of a long reply, before the client's next request: unfinished replies need memory. */
export function takeTurnToReply(client: Client): Promise<void> {
  return waitIn(shareOf(client).requests, 'unshift');
}

function waitIn(queue: (() => void)[], add: 'push' | 'unshift' = 'push'): Promise<void> {
  const turn = new Promise<void>((start) => queue[add](start));
  if (!isRunning) runNext();
  isRunning = true;
  return turn;
}

function shareOf(client: Client): Share {
  const share = shares.get(client) ?? { usedMs: 0, requests: [], slices: [] };
  shares.set(client, share);
  return share;
}

const isWaiting = ({ requests, slices }: Share) => requests.length + slices.length > 0;

function runNext(): void {
  let share: Share | undefined;
  let start = 0;
  setImmediate(() => {
    forget();
    const waiting = [...shares.values()].filter(isWaiting);
    share = waiting.reduce((least, each) => (each.usedMs < least.usedMs ? each : least));
    start = performance.now();
    (share.requests.shift() ?? share.slices.shift())?.();
  });
  // Called when everything that the turn has set off is done, but before anything else.
  setImmediate(() => {
    if (share) share.usedMs += performance.now() - start;
    isRunning = [...shares.values()].some(isWaiting);
    if (isRunning) runNext();
  });
}

function forget(): void {
  const now = performance.now();
  if (now - halvedAt < HALF_LIFE_MS) return;
  halvedAt = now;
  for (const [client, share] of shares) {
    share.usedMs /= 2;
    if (share.usedMs < 1 && !isWaiting(share)) shares.delete(client);
  }
}

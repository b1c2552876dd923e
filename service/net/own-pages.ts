import type { IncomingMessage } from 'node:http';

/** Which pages may use the service. By default, only the service's own, opened at an IP address or "localhost". */
export interface PagePlaces {
  /** The public origin of the service's own pages, such as "https://chess.example". With HTTPS, they have no other. */
  origin?: string;
  /** The origin of the page that the Android app brings, such as "https://app.chess.example". */
  appOrigin?: string;
}

/**
 * Whether a page was opened at an IP address or "localhost". Another site could make any other name lead here, and its
 * page would then count as the service's own.
 */
export function isSafeName({ headers: { host = 'localhost' } }: IncomingMessage): boolean {
  return /^(([\w-]+\.)*localhost|[\d.]+|\[[\da-f:]+\])(:\d+)?$/.test(host);
}

/**
 * Whether a request comes from a page that may use the service. Requests from other sites carry their own origin. Those
 * without an origin come from tests and tools.
 */
export function isOwnPage(request: IncomingMessage, { origin, appOrigin }: PagePlaces): boolean {
  const { headers } = request;
  // In Docker or WSL, phones open the address in `origin`, and the computer itself also "localhost".
  const here = !origin?.startsWith('https:') && isSafeName(request) ? `http://${headers.host}` : undefined;
  return !headers.origin || [origin, here, appOrigin].includes(headers.origin);
}

/** The page that was refused last. */
let refusedPlace = '';

/**
 * Prints why a page is refused, as the app only says that it can't connect. Prints it once, because the app tries again
 * every few seconds. The terminal also shows the links for new passwords.
 */
export function reportRefused({ headers }: IncomingMessage, { origin = 'not set' }: PagePlaces): void {
  const place = encodeURI(`${headers.origin}`);
  if (place !== refusedPlace) console.error(`Refused a page at ${place}, because ORIGIN is ${origin}.`);
  refusedPlace = place;
}

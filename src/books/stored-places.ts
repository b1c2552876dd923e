import { Logger } from '../foundation/logger.ts';
import { ask, type SentOf } from '../foundation/net/ask.ts';
import type { WebSocketClient } from '../foundation/net/socket.ts';
import { UnsentList } from '../foundation/storage/unsent-list.ts';
import { serviceTime } from '../foundation/time/service-time.ts';
import { type Throttled, throttle } from '../foundation/util/timing.ts';
import { bookMessages, type PlaceNote } from './book-messages.ts';
import type { BookId } from './contracts.ts';

type PlaceMessage = 'set-book-bookmark-index' | 'book-learn-flow-upto-update';

const log = new Logger('chb');

/**
 * Tells the service where the user has stopped in their books. Until it has received that, the places are kept on the
 * device, because the app may end or be offline.
 */
export class StoredPlaces<Name extends PlaceMessage> {
  private readonly _socket: WebSocketClient;
  private readonly _name: Name;
  private readonly _unsent: UnsentList<SentOf<(typeof bookMessages)[Name]>>;
  private readonly _sendSoon: Throttled<[]>;

  /** Of several places within `restMs`, only the last one is sent. */
  constructor(socket: WebSocketClient, name: Name, restMs: number, life: AbortSignal) {
    this._socket = socket;
    this._name = name;
    this._unsent = new UnsentList(`unsent-${name}`, ({ bookId }) => String(bookId));
    this._sendSoon = throttle(() => this.send(), restMs);
    this.send();
    // A phone may end the page while it is out of sight.
    document.addEventListener('visibilitychange', () => this.send(), { signal: life });
  }

  put(place: Omit<SentOf<(typeof bookMessages)[Name]>, 'at'>): void {
    this._unsent.put({ ...place, at: serviceTime() } as SentOf<(typeof bookMessages)[Name]>);
    this._sendSoon();
  }

  /** Whether the service may not have received the latest place in a book. */
  isUnsent(bookId: BookId): boolean {
    return this._unsent.all.some((place) => String(place.bookId) === String(bookId));
  }

  /** Sends all places that the service hasn't confirmed. */
  send(): void {
    this._sendSoon.cancel();
    for (const place of this._unsent.all) void this._send(place);
  }

  private async _send(place: SentOf<(typeof bookMessages)[Name]>): Promise<void> {
    try {
      await ask(this._socket, bookMessages, this._name, place);
      const isLatest = ({ bookId, at }: PlaceNote & { bookId: BookId }) => bookId === place.bookId && at === place.at;
      if (this._unsent.all.some(isLatest)) this._unsent.remove(place);
    } catch (error) {
      log.error(error, 'a place in a book is not stored yet');
    }
  }
}

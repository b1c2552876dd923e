import type { Duplex } from 'node:stream';
import type { Client } from './turns.ts';

/** How many bytes may wait for all clients together. They need memory, and the service ends if it has none left. */
const MAX_BYTES = 500_000_000;

interface Reader {
  client: Client;
  /** Returns how many bytes the client hasn't read yet. */
  unread(): number;
}

/** What has been sent to the clients, but not yet read by them. */
export class UnreadData {
  private readonly _readers = new Map<Duplex, Reader>();
  private readonly _maxBytes: number;

  constructor(maxBytes = MAX_BYTES) {
    this._maxBytes = maxBytes;
  }

  /** Adds a line until it closes. After a login, add it again for its new client. */
  add(line: Duplex, client: Client, unread = () => line.writableLength): void {
    if (!this._readers.has(line)) line.once('close', () => this._readers.delete(line));
    this._readers.set(line, { client, unread });
  }

  /** If too much is waiting, closes the lines on which the slowest client has anything to read. Call it often. */
  limit(): void {
    const sums = new Map<Client, number>();
    for (const { client, unread } of this._readers.values()) sums.set(client, (sums.get(client) ?? 0) + unread());
    const sizes = [...sums.values()];
    if (sizes.reduce((all, size) => all + size, 0) <= this._maxBytes) return;
    const most = Math.max(...sizes);
    for (const [line, { client, unread }] of this._readers) {
      if (sums.get(client) === most && unread() > 0) line.destroy();
    }
  }
}

import type { Duplex } from 'node:stream';
import type { Client } from './turns.ts';

/** How many bytes may be held for all clients together. The service ends if it has no memory left. */
const MAX_BYTES = 500_000_000;

interface Line {
  client: Client;
  /** Returns how many bytes are held for the line. */
  held(): number;
}

/**
 * What the service holds for its clients, on all their lines: replies that they haven't read yet, and requests that it
 * hasn't answered yet.
 */
export class HeldData {
  private readonly _lines = new Map<Duplex, Line>();
  private readonly _maxBytes: number;

  constructor(maxBytes = MAX_BYTES) {
    this._maxBytes = maxBytes;
  }

  /** Adds a line until it has closed and nothing is held for it. After a login, add it again for its new client. */
  add(line: Duplex, client: Client, held: () => number): void {
    this._lines.set(line, { client, held });
  }

  /** If it is too much, closes the lines for which anything is held of the client with the most. Call it often. */
  limit(): void {
    const sums = new Map<Client, number>();
    for (const [line, { client, held }] of this._lines) {
      const size = held();
      if (size > 0) sums.set(client, (sums.get(client) ?? 0) + size);
      else if (line.destroyed) this._lines.delete(line);
    }
    const all = [...sums.values()].reduce((sum, size) => sum + size, 0);
    if (all <= this._maxBytes) return;
    const [slowest] = [...sums].reduce((most, each) => (each[1] > most[1] ? each : most));
    for (const [line, { client, held }] of this._lines) {
      if (client === slowest && held() > 0) line.destroy();
    }
  }
}

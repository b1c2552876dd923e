import type { Readable } from 'node:stream';

/** The open connections or unfinished requests of each client. If a client has too many, the oldest is closed. */
export class OpenLines {
  /** For each line, the function that is called when it closes. */
  private readonly _all = new Map<string, Map<Readable, () => void>>();
  private readonly _most: number;

  constructor(most: number) {
    this._most = most;
  }

  /** Adds a line, until it closes or `remove` is called. */
  add(client: string, line: Readable): void {
    if (line.destroyed) return; // its last data may be read later
    const lines = this._all.get(client) ?? new Map<Readable, () => void>();
    this._all.set(client, lines);
    const closed = () => this.remove(client, line);
    lines.set(line, closed);
    line.once('close', closed);
    const [oldest] = lines.keys();
    if (lines.size <= this._most || !oldest) return;
    this.remove(client, oldest);
    oldest.destroy();
  }

  remove(client: string, line: Readable): void {
    const lines = this._all.get(client);
    const closed = lines?.get(line);
    if (!lines || !closed) return;
    line.off('close', closed);
    lines.delete(line);
    if (lines.size === 0) this._all.delete(client);
  }
}

/**
 * The lines on which a client is sending something long. Unfinished messages and uploads need memory, and an author sends
 * only a few at a time.
 */
export const longLines = new OpenLines(8);

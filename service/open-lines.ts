import type { Readable } from 'node:stream';

/** More connections than all tabs of a browser need. */
const MAX_OPEN = 100;

/**
 * The open connections and unfinished requests of each session. If a session has too many, the oldest is closed. If
 * thousands ended at the same moment, all other users would have to wait.
 */
export class OpenLines {
  private readonly _all = new Map<string, Set<Readable>>();

  /**
   * Adds a connection or a request. Callers without a session have no limit, because they would close each other's. A
   * limit wouldn't help either: connections that only send half a header never get here, and take as long to close.
   */
  add(session: string | undefined, line: Readable): void {
    if (session === undefined) return;
    const lines = this._all.get(session) ?? new Set();
    this._all.set(session, lines.add(line));
    line.once('close', () => {
      if (lines.delete(line) && lines.size === 0) this._all.delete(session);
    });
    const [oldest] = lines;
    if (lines.size <= MAX_OPEN || !oldest) return;
    lines.delete(oldest);
    oldest.destroy();
  }
}

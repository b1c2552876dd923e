import type { Readable } from 'node:stream';

/** More than all tabs of a browser need. */
const MOST_OPEN = 100;

/**
 * The connections of each session, and its requests that are still on their way. Of too many the oldest is cut: when
 * thousands end at once, everybody else waits.
 */
export class OpenLines {
  private readonly _all = new Map<string, Set<Readable>>();

  /** Callers without a session have no limit: one of them would cut off the others. */
  add(session: string | undefined, line: Readable): void {
    if (session === undefined) return;
    const lines = this._all.get(session) ?? new Set();
    this._all.set(session, lines.add(line));
    line.once('close', () => {
      if (lines.delete(line) && lines.size === 0) this._all.delete(session);
    });
    const [oldest] = lines;
    if (lines.size <= MOST_OPEN || !oldest) return;
    lines.delete(oldest);
    oldest.destroy();
  }
}

import { BLACK, WHITE } from '../../src/chess/piece.ts';
import { HOUR } from '../../src/foundation/time/units.ts';
import { untracked } from '../storage/tracking.ts';
import type { StoredRepertoire, UserRepertoires } from './repertoires.ts';

/** So long after its training a repertoire calls nobody back: the first repetitions follow within minutes. */
const REST = 8 * HOUR;
/** The phone tells when a move is due, and its clock may be so slow: what was learnt there would seem older than the training. */
const SLOWNESS = HOUR;

/** The repertoires of which moves have become due since their last training. What that one has left out is left alone. */
export function dueRepertoires({ repertoires, positions }: UserRepertoires): StoredRepertoire[] {
  const now = Date.now();
  const rested = untracked(repertoires).filter(({ trainedAt = 0 }) => now >= trainedAt + REST);
  /** Those of which no move has been found due yet. */
  const open = new Map(rested.map((repertoire) => [repertoire.id, repertoire]));
  const all = untracked(positions);
  for (const key in all) {
    if (open.size === 0) break;
    for (const { ld, entries } of all[key] ?? []) {
      if (!ld || ld.scheduledTime > now) continue;
      const mover = key.includes(' b ') ? BLACK : WHITE;
      for (const { repertoireId, disabled } of entries) {
        const repertoire = disabled ? undefined : open.get(repertoireId);
        const since = (repertoire?.trainedAt ?? 0) - SLOWNESS;
        if (repertoire?.colour === mover && ld.scheduledTime > since) open.delete(repertoireId);
      }
    }
  }
  return rested.filter(({ id }) => !open.has(id));
}

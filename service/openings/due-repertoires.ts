import { BLACK, WHITE } from '../../src/chess/piece.ts';
import { HOUR } from '../../src/foundation/time/units.ts';
import { untracked } from '../storage/tracking.ts';
import type { StoredRepertoire, UserRepertoires } from './repertoires.ts';

/** So long after its training a repertoire calls nobody back: the first repetitions follow within minutes. */
const REST = 8 * HOUR;

/** The repertoires of which moves have become due since their last training. What that one has left out is left alone. */
export function dueRepertoires({ repertoires, positions }: UserRepertoires): StoredRepertoire[] {
  const now = Date.now();
  const rested = repertoires.filter(({ trainedAt = 0 }) => now >= trainedAt + REST);
  if (rested.length === 0) return [];
  const byId = new Map(rested.map((repertoire) => [repertoire.id, repertoire]));
  const due = new Set<StoredRepertoire>();
  for (const [key, moves] of Object.entries(untracked(positions))) {
    const mover = key.includes(' b ') ? BLACK : WHITE;
    for (const { ld, entries } of moves) {
      if (!ld || ld.scheduledTime > now) continue;
      for (const { repertoireId, disabled } of entries) {
        const repertoire = disabled ? undefined : byId.get(repertoireId);
        if (repertoire?.colour === mover && ld.scheduledTime > (repertoire.trainedAt ?? 0)) due.add(repertoire);
      }
    }
  }
  return rested.filter((repertoire) => due.has(repertoire));
}

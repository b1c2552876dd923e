import { BLACK, type Colour, WHITE } from '../../src/chess/piece.ts';
import { HOUR } from '../../src/foundation/time/units.ts';
import { untracked } from '../storage/tracking.ts';
import type { StoredRepertoire, UserRepertoires } from './repertoires.ts';

/** After its training, a repertoire isn't announced for this long. Its first repetitions are due within minutes. */
const REST_MS = 8 * HOUR;
/**
 * How far a phone's clock may be slow. The phone decides when a move is due. With a slow clock, what was learnt in
 * the last training would seem older than the training.
 */
const SLOWNESS_MS = HOUR;

/** The repertoires with moves that have become due since their last training. Moves left out then don't count. */
export function dueRepertoires({ repertoires, positions }: UserRepertoires): StoredRepertoire[] {
  const now = Date.now();
  const rested = untracked(repertoires).filter(({ trainedAt = 0 }) => now >= trainedAt + REST_MS);
  /** The repertoires for which no due move has been found yet. */
  const open = new Map(rested.map((repertoire) => [repertoire.id, repertoire]));
  const all = untracked(positions);
  for (const key in all) {
    if (open.size === 0) break;
    for (const { ld, entries } of all[key] ?? []) {
      if (!ld?.scheduledTime || ld.scheduledTime > now) continue; // 0 for a new move
      const mover = moverAt(key);
      for (const { repertoireId, disabled } of entries) {
        const repertoire = disabled ? undefined : open.get(repertoireId);
        const since = (repertoire?.trainedAt ?? 0) - SLOWNESS_MS;
        if (repertoire?.colour === mover && ld.scheduledTime > since) open.delete(repertoireId);
      }
    }
  }
  return rested.filter(({ id }) => !open.has(id));
}

/** The repertoires in which a user learns a move: those of the side that plays it. */
export function repertoiresThatTrain({ repertoires, positions }: UserRepertoires, moveId: unknown): StoredRepertoire[] {
  const all = untracked(positions);
  const key = Object.keys(all).find((each) => all[each]?.some(({ id }) => id === moveId)) ?? '';
  const entries = all[key]?.flatMap((move) => (move.id === moveId ? move.entries : []));
  const ids = new Set(entries?.map(({ repertoireId }) => repertoireId));
  return repertoires.filter(({ id, colour }) => ids.has(id) && colour === moverAt(key));
}

/** The side to move in the position of a key. */
const moverAt = (key: string): Colour => (key.includes(' b ') ? BLACK : WHITE);

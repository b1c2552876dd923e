import { Repertoires, type UserRepertoires } from '../service/openings/repertoires.ts';
import { Database } from '../service/storage/database.ts';
import { Store } from '../service/storage/store.ts';
import { DAY } from '../src/foundation/time/units.ts';
import { largeRecord } from '../src/openings/model/test-repertoire.ts';

/** The stored data of a user who has learnt most of a large repertoire. A fifth of the moves are due. */
export function storedRepertoire(size: number): UserRepertoires {
  const now = Date.now();
  const positions: UserRepertoires['positions'] = {};
  let last = 1;
  for (const { position, moves = [] } of largeRecord(size).positions ?? []) {
    positions[position] = moves.map(({ lalg }, order) => {
      const id = ++last;
      const move = { id, lalg, entries: [{ repertoireId: 1, disabled: false, order }] };
      if (position.includes(' b ') || id % 5 === 0) return move;
      const times = [60, 59, 57, 53, 45, 29].map((days) => now - days * DAY - id * 1000);
      const history = times.map((t) => ({ c: true, t }));
      const scheduledTime = now + ((id % 5) - 1.5) * DAY;
      return { ...move, ld: { history, firstAdded: times[0] ?? 0, totalSeen: times.length, scheduledTime } };
    });
  }
  return { last, current: 1, repertoires: [{ id: 1, name: 'Large', colour: 0, shortcuts: {} }], positions };
}

/** Stores repertoires for "demo" in a new data folder. "demo" will be the first user there, so the id is 1. */
export async function keepForDemo(folder: string, { positions, ...repertoires }: UserRepertoires): Promise<void> {
  const store = new Store(new Database(folder));
  const own = new Repertoires(store, () => {}).of(1);
  Object.assign(own, repertoires);
  Object.assign(own.positions, positions);
  await store.close();
}

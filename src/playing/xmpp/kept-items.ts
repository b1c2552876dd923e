import { UnsentRecords } from '../../foundation/storage/unsent-records.ts';
import { serviceTime } from '../../foundation/time/service-time.ts';
import { randomHexId } from '../../foundation/util/ids.ts';

export interface Kept {
  /** If an item is sent again, the service recognises it by this. */
  id: string;
  /** In ms since the epoch. Later ones have a higher number. */
  keptAt: number;
}

/** Keeps items on the device until they are removed, even if the app is closed. Each user has a list of their own. */
export class KeptItems<Item extends object> {
  private readonly _name: string;
  private readonly _user: { readonly username: string };
  private _owner = '';
  private _lastAt = 0;
  private _records: UnsentRecords<Item & Kept> | undefined;

  /** `user` may log in later, or be somebody else then. */
  constructor(name: string, user: { readonly username: string }) {
    this._name = name;
    this._user = user;
  }

  /** The oldest first. */
  get all(): (Item & Kept)[] {
    return this._own.all.map(([, item]) => item).sort((a, b) => a.keptAt - b.keptAt);
  }

  keep(item: Item): Item & Kept {
    this._lastAt = Math.max(serviceTime(), this._lastAt + 1);
    const kept = { ...item, id: randomHexId(), keptAt: this._lastAt };
    this._own.put(kept.id, kept);
    return kept;
  }

  remove(id: string): void {
    this._own.remove(id);
  }

  private get _own(): UnsentRecords<Item & Kept> {
    const { username } = this._user;
    if (!this._records || this._owner !== username) this._records = new UnsentRecords(this._name, username);
    this._owner = username;
    return this._records;
  }
}

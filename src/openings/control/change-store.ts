import { Logger } from '../../foundation/logger.ts';
import { Database } from '../../foundation/storage/database.ts';
import { UnsentValue } from '../../foundation/storage/unsent-value.ts';
import { randomHexId } from '../../foundation/util/ids.ts';
import type { ChangeName } from '../repertoire-changes.ts';
import type { ChangeData } from './move-references.ts';

/** A message that changes what the service stores. */
export interface Change {
  eventName: ChangeName;
  data: ChangeData;
  /** The names of the moves that the change adds or waits for. */
  about: readonly string[];
  /** Identifies the change on the device, once it is stored there. */
  id?: string;
}

/**
 * Larger imports go into a database. The list is written synchronously, and what doesn't fit into the device's storage
 * would push out the user's settings there.
 */
const MAX_POSITIONS = 500;
const MAX_CHARACTERS = 200_000;
const logger = new Logger('repertoire-data');

/** Stores a user's changes on the device. A large import is in a database, and the list has only its key. */
export class ChangeStore {
  private readonly _list: UnsentValue<(Change | string)[]>;
  private readonly _imports = new Database('ot-imports');
  private readonly _importKeys = new Map<Change, string>();

  constructor(user: string) {
    this._list = new UnsentValue('ot-changes', user);
  }

  /** Takes over the changes that other pages have left, so that this page sends them. Undefined if there are none. */
  read(): Promise<Change[]> | undefined {
    const left = withoutCopies(this._list.takeOver().flat());
    if (left.length === 0) return undefined;
    this._list.write(left);
    return Promise.all(left.map((each) => this._load(each))).then((changes) => changes.flat());
  }

  /** Stores these changes in place of the former ones. */
  write(changes: readonly Change[]): void {
    for (const change of changes) change.id ??= randomHexId();
    const list = changes.map((change) => (isLarge(change) ? this._keyOf(change) : change));
    this._list.write(list.length > 0 ? list : undefined);
    for (const [change, key] of this._importKeys) {
      if (changes.includes(change)) continue;
      this._importKeys.delete(change);
      this._imports.remove(key).catch((error) => logger.info(error, 'an import stays on the device'));
    }
  }

  private _keyOf(change: Change): string {
    let key = this._importKeys.get(change);
    if (key === undefined) {
      key = randomHexId();
      this._importKeys.set(change, key);
      this._imports.set(key, change).catch((error) => logger.error(error, 'an import would not outlast the app'));
    }
    return key;
  }

  private async _load(entry: Change | string): Promise<Change[]> {
    if (typeof entry !== 'string') return [entry];
    const change = await this._imports.get<Change>(entry).catch((error) => logger.error(error, 'no stored import'));
    if (!change) return [];
    this._importKeys.set(change, entry);
    return [change];
  }
}

/** Removes duplicates, because a page goes on storing changes that another one has taken over. */
function withoutCopies(list: readonly (Change | string)[]): (Change | string)[] {
  const ids = new Set<string | undefined>();
  return list.filter((each) => {
    const id = typeof each === 'string' ? each : each.id;
    return !ids.has(id) && ids.add(id);
  });
}

function isLarge({ data }: Change): boolean {
  if (!Array.isArray(data.positions)) return false;
  return data.positions.length > MAX_POSITIONS || JSON.stringify(data).length > MAX_CHARACTERS;
}

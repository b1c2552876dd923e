/** Finds the items of a growing list by a key. */
export class ListIndex<Item> {
  private readonly _groups = new Map<unknown, unknown[]>();
  private readonly _entryOf: (item: Item) => [key: unknown, value: unknown] | undefined;

  constructor(items: readonly Item[], entryOf: ListIndex<Item>['_entryOf']) {
    this._entryOf = entryOf;
    for (const item of items) this.add(item);
  }

  /** The same list each time. */
  of(key: unknown): unknown[] {
    const group = this._groups.get(key) ?? [];
    this._groups.set(key, group);
    return group;
  }

  /** Gives the group to which the item has come. */
  add(item: Item): unknown[] | undefined {
    const entry = this._entryOf(item);
    const group = entry && this.of(entry[0]);
    group?.push(entry?.[1]);
    return group;
  }
}

/** Finds the keys of records by what they hold. */
export class RecordIndex<Item> {
  private readonly _records: Record<string, Item>;
  private readonly _groupOf: (item: Item) => unknown;
  private readonly _groups = new Map<unknown, Set<string>>();
  private readonly _groupsByKey = new Map<string, unknown>();
  /** The keys of what has changed since it was last looked at. */
  private readonly _changed: Set<string>;

  constructor(records: Record<string, Item>, groupOf: (item: Item) => unknown) {
    this._records = records;
    this._groupOf = groupOf;
    this._changed = new Set(Object.keys(records));
  }

  changes(key: string): void {
    this._changed.add(key);
  }

  keysOf(group: unknown): string[] {
    for (const key of this._changed) this._sort(key);
    this._changed.clear();
    return [...(this._groups.get(group) ?? [])];
  }

  private _sort(key: string): void {
    const item = this._records[key];
    const [before, after] = [this._groupsByKey.get(key), item && this._groupOf(item)];
    if (before === after) return;
    this._groups.get(before)?.delete(key);
    this._groupsByKey.set(key, after);
    this._groups.set(after, (this._groups.get(after) ?? new Set()).add(key));
  }
}

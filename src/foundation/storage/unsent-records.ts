import { LocalStore } from './local-store.ts';

/**
 * Keeps a user's unsent data on the device, by name. Each value has a storage key of its own. A tab sees a moment late
 * what another one has written, and would overwrite it under a common key.
 */
export class UnsentRecords<Value> {
  private readonly _store: LocalStore;
  private readonly _user: string;

  constructor(name: string, user: string) {
    this._store = LocalStore.ofUnsent(name);
    this._user = user;
  }

  /** In no particular order. */
  get all(): [string, Value][] {
    const start = this._keyOf('');
    return this._store.keys.flatMap((key) => {
      const value = key.startsWith(start) ? this._store.getObject<Value>(key) : undefined;
      return value === undefined ? [] : [[key.slice(start.length), value]];
    });
  }

  get(name: string): Value | undefined {
    return this._store.getObject<Value>(this._keyOf(name));
  }

  put(name: string, value: Value): void {
    this._store.setObject(this._keyOf(name), value);
  }

  remove(name: string): void {
    this._store.removeObject(this._keyOf(name));
  }

  private _keyOf(name: string): string {
    return `${this._user} ${name}`;
  }
}

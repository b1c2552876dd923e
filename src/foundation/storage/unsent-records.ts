import { translate } from '../i18n/translate.ts';
import { LocalStore } from './local-store.ts';

/** The page's notices. */
interface Notices extends Element {
  showLongToast(text: string): void;
}

/** With a connection, the service has a value before this time is over, and the device needn't store it. */
const PATIENCE_MS = 5000;

/** Tells the user once that the device is full, and the service out of reach. Closing the app would lose data. */
let warn = () => {
  warn = () => {};
  const text = translate("Your changes can't be saved right now. They will be saved as soon as possible.");
  // Found by its tag, because this file is also used by programs without a page.
  globalThis.document?.querySelector?.<Notices>('ov-snackbar')?.showLongToast(text);
};

/**
 * Keeps a user's unsent data on the device, by name. Each value has a storage key of its own. A tab sees a moment late
 * what another one has written, and would overwrite it under a common key.
 */
export class UnsentRecords<Value> {
  private readonly _store: LocalStore;
  private readonly _user: string;
  private _check: ReturnType<typeof setTimeout> | undefined;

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
    const key = this._keyOf(name);
    this._store.setObject(key, value);
    clearTimeout(this._check); // a later value under the same key may just be on its way
    this._check = setTimeout(() => this._store.isFleeting(key) && warn(), PATIENCE_MS);
  }

  remove(name: string): void {
    this._store.removeObject(this._keyOf(name));
  }

  private _keyOf(name: string): string {
    return `${this._user} ${name}`;
  }
}

/** The only table of each database. */
const TABLE = 'values';

/** Records that stay on the device and are too large for a `LocalStore`. Each call fails where the platform has no room. */
export class Database {
  private readonly _name: string;
  private _opened: Promise<IDBDatabase> | undefined;

  constructor(name: string) {
    this._name = name;
  }

  get<Value>(key: string): Promise<Value | undefined> {
    return this._do('readonly', (table) => table.get(key));
  }

  set(key: string, value: object): Promise<unknown> {
    return this._do('readwrite', (table) => table.put(value, key));
  }

  remove(key: string): Promise<unknown> {
    return this._do('readwrite', (table) => table.delete(key));
  }

  /** Opens it before it is needed: a page that is about to go has no time for that. */
  open(): Promise<IDBDatabase> {
    if (!this._opened) {
      const renew = () => {
        this._opened = undefined;
      };
      this._opened = this._connect();
      // A platform that is short of memory may close it.
      this._opened.then((database) => Object.assign(database, { onclose: renew }), renew);
    }
    return this._opened;
  }

  private async _do<Result>(
    mode: IDBTransactionMode,
    act: (table: IDBObjectStore) => IDBRequest<Result>,
  ): Promise<Result> {
    const database = await this.open();
    const transaction = database.transaction(TABLE, mode);
    const request = act(transaction.objectStore(TABLE));
    transaction.commit(); // by itself it would wait for the page, which may be about to go
    // Only at its end does a full device refuse what it has taken.
    await new Promise((resolve, reject) => {
      transaction.oncomplete = resolve;
      transaction.onabort = () => reject(transaction.error);
    });
    return request.result;
  }

  private async _connect(): Promise<IDBDatabase> {
    const request = indexedDB.open(this._name);
    request.onupgradeneeded = () => request.result.createObjectStore(TABLE);
    return new Promise((resolve, reject) => {
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
  }
}

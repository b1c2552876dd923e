/** The only table of each database. */
const TABLE = 'values';

/** Keeps records on the device that are too large for a `LocalStore`. Each call rejects if the device has no room. */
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

  /** Opens the database. Call it early if data must be stored while the page closes: opening takes too long then. */
  open(): Promise<IDBDatabase> {
    if (!this._opened) {
      const renew = () => {
        this._opened = undefined;
      };
      this._opened = this._connect();
      // The browser may close it when memory is short.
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
    transaction.commit(); // otherwise this waits for the page, which may be closing
    // A full device may accept a write, and refuse it only when the transaction ends.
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

import { WebSocketClient } from '../net/socket.ts';
import { LocalStore } from './local-store.ts';

/**
 * What the page's user has done and the service lacks, on the device: a phone may end the app while it has no connection.
 * No other user's page sees it. A guest's page keeps nothing.
 */
export class UnsentList<Item> {
  private readonly _store: LocalStore;
  private readonly _user = WebSocketClient.owner && String(WebSocketClient.owner.uid);
  private readonly _idOf: (item: Item) => string;

  constructor(name: string, idOf: (item: Item) => string) {
    this._store = LocalStore.ofUnsent(name);
    this._idOf = idOf;
  }

  get all(): Item[] {
    return (this._user && this._store.getObject<Item[]>(this._user)) || [];
  }

  /** Adds an item in place of the one with its id. */
  put(item: Item): void {
    this._write([...this._without(item), item]);
  }

  remove(item: Item): void {
    this._write(this._without(item));
  }

  private _without(item: Item): Item[] {
    return this.all.filter((each) => this._idOf(each) !== this._idOf(item));
  }

  private _write(items: readonly Item[]): void {
    if (this._user) this._store.setObject(this._user, items.length > 0 ? items : undefined);
  }
}

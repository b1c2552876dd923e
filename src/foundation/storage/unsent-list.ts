import { WebSocketClient } from '../net/socket.ts';
import { UnsentRecords } from './unsent-records.ts';

interface Entry<Item> {
  item: Item;
  /** Later ones have a higher number. */
  order: number;
}

/**
 * Keeps what a user has done on the device until the service has received it: a phone may end the app while it is
 * offline. Each user has a list of their own, and guests have none.
 */
export class UnsentList<Item> {
  private readonly _records: UnsentRecords<Entry<Item>> | undefined;
  private readonly _idOf: (item: Item) => string;

  constructor(name: string, idOf: (item: Item) => string) {
    this._idOf = idOf;
    const { owner } = WebSocketClient;
    this._records = owner?.uid ? new UnsentRecords(name, String(owner.uid)) : undefined;
  }

  get all(): Item[] {
    return this._entries.map(({ item }) => item);
  }

  /** Adds an item. Removes an older one with the same id. */
  put(item: Item): void {
    const order = (this._entries.at(-1)?.order ?? 0) + 1;
    this._records?.put(this._idOf(item), { item, order });
  }

  remove(item: Item): void {
    this._records?.remove(this._idOf(item));
  }

  private get _entries(): Entry<Item>[] {
    const entries = this._records?.all.map(([, entry]) => entry) ?? [];
    return entries.sort((a, b) => a.order - b.order);
  }
}

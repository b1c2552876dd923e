import { randomHexId } from '../util/ids.ts';
import { UnsentRecords } from './unsent-records.ts';

/** Keeps a page's unsent data as one value. Each open page has its own, and another one takes over what it leaves. */
export class UnsentValue<Value> {
  private readonly _records: UnsentRecords<Value>;
  private readonly _page = randomHexId();
  /** The pages whose values this one has taken over. */
  private _taken: string[] = [];

  constructor(name: string, user: string) {
    this._records = new UnsentRecords(name, user);
  }

  /**
   * Returns the values that other pages have left. Those pages may still be open, so merge the values into this page's
   * and `write` that at once, which removes the others.
   */
  takeOver(): Value[] {
    const others = this._records.all.filter(([page]) => page !== this._page);
    this._taken = others.map(([page]) => page);
    return others.map(([, value]) => value);
  }

  /** Replaces this page's value. Without a value, removes it: the service has everything. */
  write(value: Value | undefined): void {
    for (const page of this._taken.splice(0)) this._records.remove(page); // the device may lack the room for both
    if (value === undefined) this._records.remove(this._page);
    else this._records.put(this._page, value);
  }
}

import { randomHexId } from '../util/ids.ts';
import { UnsentRecords } from './unsent-records.ts';

/** One value for all that a page has done and the service lacks. It is left to the next page, for several can be open. */
export class UnsentValue<Value> {
  private readonly _records: UnsentRecords<Value>;
  private readonly _page = randomHexId();
  /** The pages whose values this one has taken over. */
  private _taken: string[] = [];

  constructor(name: string, user: string) {
    this._records = new UnsentRecords(name, user);
  }

  /** Gives what other pages have left. Write a value with it at once, which takes its place: they may still go on. */
  takeOver(): Value[] {
    const others = this._records.all.filter(([page]) => page !== this._page);
    this._taken = others.map(([page]) => page);
    return others.map(([, value]) => value);
  }

  /** Keeps a value in place of the former one; nothing when the service has all. */
  write(value: Value | undefined): void {
    for (const page of this._taken.splice(0)) this._records.remove(page); // the device may lack the room for both
    if (value === undefined) this._records.remove(this._page);
    else this._records.put(this._page, value);
  }
}

import { Logger } from '../foundation/logger.ts';
import { Database } from '../foundation/storage/database.ts';
import { LocalStore } from '../foundation/storage/local-store.ts';
import type { BookId } from './contracts.ts';
import type { UnsentText } from './editor/unsent-text.ts';

const log = new Logger('chb');

/** What a user has written on this device and the service lacks, by its books. No other user gets to see or send it. */
export class UnsentBooks {
  private readonly _user: string;
  /** The titles of the books. */
  private readonly _list = LocalStore.ofUnsent('unsent-books');
  private readonly _texts = new Database('unsent-books');

  constructor(userId: number) {
    this._user = String(userId);
  }

  /** By the ids of the books. */
  get titles(): Record<string, string> {
    return this._list.getObject(this._user) ?? {};
  }

  /** Nothing when the device has no text of that book. */
  async read(book: BookId): Promise<UnsentText | undefined> {
    if (this.titles[book] === undefined) return undefined;
    try {
      return await this._texts.get<UnsentText>(this._keyOf(book));
    } catch (error) {
      log.error(error, 'an unsent text is not readable');
      return undefined;
    }
  }

  /** Call it before there is a text to keep: the page may then have no time. Fails where the device has no room for any. */
  prepare(): Promise<unknown> {
    return this._texts.open();
  }

  /** Fails where the device has no room for it. */
  async keep(book: BookId, title: string, text: UnsentText): Promise<void> {
    this._list.setObject(this._user, { ...this.titles, [book]: title }); // at once: the page may be about to go
    await this._texts.set(this._keyOf(book), text);
  }

  forget(book: BookId): void {
    const { [book]: _, ...others } = this.titles;
    this._list.setObject(this._user, Object.keys(others).length > 0 ? others : undefined);
    this._texts.remove(this._keyOf(book)).catch((error) => log.info(error, 'an old text stays on the device'));
  }

  private _keyOf(book: BookId): string {
    return `${this._user} ${book}`;
  }
}

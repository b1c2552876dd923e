import { Logger } from '../foundation/logger.ts';
import { Database } from '../foundation/storage/database.ts';
import { UnsentRecords } from '../foundation/storage/unsent-records.ts';
import { randomHexId } from '../foundation/util/ids.ts';
import type { BookId } from './contracts.ts';
import type { UnsentText } from './editor/unsent-text.ts';

interface Kept {
  title: string;
  /** Only until the database has it. */
  text?: UnsentText;
}

/** Longer texts would take too much of the room in which the device also has all other lists. */
const MOST_LETTERS = 1_000_000;
const log = new Logger('chb');

// A place is "BOOK TEXT@PAGE": several pages can write one book, and each keeps its own text.
const bookOf = (place: string) => place.split(/[ @]/)[0] as string;
const textOf = (place: string) => place.split('@')[0] as string;

/** What a user has written on this device and the service lacks, by its books. No other user gets to see or send it. */
export class UnsentBooks {
  private readonly _user: string;
  /** By the places of the texts. */
  private readonly _list: UnsentRecords<Kept>;
  private readonly _texts = new Database('unsent-books');
  private _newest: UnsentText | undefined;

  constructor(userId: number) {
    this._user = String(userId);
    this._list = new UnsentRecords('unsent-books', this._user);
  }

  /** By the ids of the books. */
  get titles(): Record<string, string> {
    return Object.fromEntries(this._list.all.map(([place, { title }]) => [bookOf(place), title]));
  }

  /** Where the device has texts of a book. */
  placesOf(book: BookId): string[] {
    return this._list.all.map(([place]) => place).filter((place) => bookOf(place) === String(book));
  }

  /** Nothing when the text is there no more. */
  async read(place: string): Promise<UnsentText | undefined> {
    try {
      const text = this._list.get(place)?.text ?? (await this._texts.get<UnsentText>(this._keyOf(place)));
      if (!text) this.forget(place);
      return text;
    } catch (error) {
      log.error(error, 'an unsent text is not readable');
      return undefined;
    }
  }

  /** Gives a text to another page. If the one that has kept it is still there, it will find a new place for its own. */
  takeOver(place: string): string {
    const own = `${textOf(place)}@${randomHexId()}`;
    const kept = this._list.get(place) ?? { title: '' };
    this._list.remove(place);
    this._list.put(own, kept);
    return own;
  }

  /** Where a page keeps its text: in the same place as before, unless another page has taken that over. */
  placeFor(book: BookId, before = ''): string {
    return this._list.get(before) === undefined ? `${book} ${randomHexId()}@${randomHexId()}` : before;
  }

  /** Call it before there is a text to keep: the page may then have no time. Fails where the device has no room for any. */
  prepare(): Promise<unknown> {
    return this._texts.open();
  }

  /** Fails where the device has no room for it. */
  async keep(place: string, title: string, text: UnsentText): Promise<void> {
    this._newest = text;
    // The page may be about to go, and with it all that the database has not finished.
    const isShort = text.document.length + text.steps.length < MOST_LETTERS;
    this._list.put(place, isShort ? { title, text } : { title });
    await this._texts.set(this._keyOf(place), text);
    if (this._newest === text && this._list.get(place)) this._list.put(place, { title });
  }

  /** Does nothing to a text that another page has taken over. */
  forget(place: string): void {
    if (!this._list.get(place)) return;
    this._list.remove(place);
    this._texts.remove(this._keyOf(place)).catch((error) => log.info(error, 'an old text stays on the device'));
  }

  private _keyOf(place: string): string {
    return `${this._user} ${textOf(place)}`;
  }
}

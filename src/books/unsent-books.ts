import { Logger } from '../foundation/logger.ts';
import { Database } from '../foundation/storage/database.ts';
import { LocalStore } from '../foundation/storage/local-store.ts';
import { randomHexId } from '../foundation/util/ids.ts';
import type { BookId } from './contracts.ts';
import type { UnsentText } from './editor/unsent-text.ts';

const log = new Logger('chb');

// A place is "BOOK TEXT@PAGE": several pages can write one book, and each keeps its own text.
const bookOf = (place: string) => place.split(/[ @]/)[0] as string;
const textOf = (place: string) => place.split('@')[0] as string;

/** What a user has written on this device and the service lacks, by its books. No other user gets to see or send it. */
export class UnsentBooks {
  private readonly _user: string;
  private readonly _list = LocalStore.ofUnsent('unsent-books');
  private readonly _texts = new Database('unsent-books');

  constructor(userId: number) {
    this._user = String(userId);
  }

  /** The titles of the books, by the places of their texts. */
  private get _places(): Record<string, string> {
    return this._list.getObject(this._user) ?? {};
  }

  private set _places(places: Record<string, string>) {
    this._list.setObject(this._user, Object.keys(places).length > 0 ? places : undefined);
  }

  /** By the ids of the books. */
  get titles(): Record<string, string> {
    return Object.fromEntries(Object.entries(this._places).map(([place, title]) => [bookOf(place), title]));
  }

  /** Where the device has texts of a book. */
  placesOf(book: BookId): string[] {
    return Object.keys(this._places).filter((place) => bookOf(place) === String(book));
  }

  /** Nothing when the text is there no more. */
  async read(place: string): Promise<UnsentText | undefined> {
    try {
      const text = await this._texts.get<UnsentText>(this._keyOf(place));
      if (!text) this.forget(place);
      return text;
    } catch (error) {
      log.error(error, 'an unsent text is not readable');
      return undefined;
    }
  }

  /** Gives a text to another page. If the one that has kept it is still there, it will find a new place for its own. */
  takeOver(place: string): string {
    const { [place]: title = '', ...others } = this._places;
    const own = `${textOf(place)}@${randomHexId()}`;
    this._places = { ...others, [own]: title };
    return own;
  }

  /** Where a page keeps its text: in the same place as before, unless another page has taken that over. */
  placeFor(book: BookId, before = ''): string {
    return this._places[before] === undefined ? `${book} ${randomHexId()}@${randomHexId()}` : before;
  }

  /** Call it before there is a text to keep: the page may then have no time. Fails where the device has no room for any. */
  prepare(): Promise<unknown> {
    return this._texts.open();
  }

  /** Fails where the device has no room for it. */
  async keep(place: string, title: string, text: UnsentText): Promise<void> {
    this._places = { ...this._places, [place]: title }; // at once: the page may be about to go
    await this._texts.set(this._keyOf(place), text);
  }

  /** Does nothing to a text that another page has taken over. */
  forget(place: string): void {
    const { [place]: title, ...others } = this._places;
    if (title === undefined) return;
    this._places = others;
    this._texts.remove(this._keyOf(place)).catch((error) => log.info(error, 'an old text stays on the device'));
  }

  private _keyOf(place: string): string {
    return `${this._user} ${textOf(place)}`;
  }
}

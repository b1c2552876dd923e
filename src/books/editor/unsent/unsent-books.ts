import { Logger } from '../../../foundation/logger.ts';
import { Database } from '../../../foundation/storage/database.ts';
import { randomHexId } from '../../../foundation/util/ids.ts';
import type { BookId } from '../../contracts.ts';
import type { UnsentText } from './unsent-text.ts';
import { bookOf, listUnsent } from './unsent-titles.ts';

/** Longer texts aren't stored in the list. They would take too much of the room that all lists on the device share. */
const MAX_LETTERS = 1_000_000;
const log = new Logger('chb');

const textOf = (place: string) => place.split('@')[0] as string;

/** The texts that a user has written on this device and the service doesn't have. Others can't see or send them. */
export class UnsentBooks {
  private readonly _user: string;
  /** The unsent texts by their places. */
  private readonly _list: ReturnType<typeof listUnsent>;
  private readonly _texts = new Database('unsent-books');
  private _newest: UnsentText | undefined;

  constructor(userId: number) {
    this._user = String(userId);
    this._list = listUnsent(userId);
  }

  /** The places of a book's unsent texts. */
  placesOf(book: BookId): string[] {
    return this._list.all.map(([place]) => place).filter((place) => bookOf(place) === String(book));
  }

  titleOf(place: string): string | undefined {
    return this._list.get(place)?.title;
  }

  /** Reads a text. Resolves to undefined if it no longer exists. */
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

  /**
   * Takes over a text from another page, and returns its new place. If that page is still open, it will store its text
   * in another place.
   */
  takeOver(place: string): string {
    const own = `${textOf(place)}@${randomHexId()}`;
    const kept = this._list.get(place) ?? { title: '' };
    this._list.remove(place);
    this._list.put(own, kept);
    return own;
  }

  /** The place where a page stores its text: the same as before, unless another page has taken that one over. */
  placeFor(book: BookId, before = ''): string {
    return this._list.get(before) === undefined ? `${book} ${randomHexId()}@${randomHexId()}` : before;
  }

  /**
   * Opens the database. Call this before there is a text to store, because the page may then have no time. Rejects if
   * the device has no room.
   */
  prepare(): Promise<unknown> {
    return this._texts.open();
  }

  /** Stores a text. Rejects if the device has no room for it. */
  async keep(place: string, title: string, text: UnsentText): Promise<void> {
    this._newest = text;
    // The list is written at once. The page may be about to close, and the database might not finish.
    const isShort = text.document.length + text.steps.length < MAX_LETTERS;
    this._list.put(place, isShort ? { title, text } : { title });
    await this._texts.set(this._keyOf(place), text);
    if (this._newest === text && this._list.get(place)) this._list.put(place, { title });
  }

  /** Deletes a text, unless another page has taken it over. */
  forget(place: string): void {
    if (!this._list.get(place)) return;
    this._list.remove(place);
    this._texts.remove(this._keyOf(place)).catch((error) => log.info(error, 'an old text stays on the device'));
  }

  private _keyOf(place: string): string {
    return `${this._user} ${textOf(place)}`;
  }
}

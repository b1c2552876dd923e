import type { Node } from 'prosemirror-model';
import type { PlaceNote } from '../../src/books/book-messages.ts';
import type { BookSettings } from '../../src/books/contracts.ts';
import {
  type BookSigns,
  findAgain,
  isSamePlace,
  type Landmarks,
  landmarksAt,
  MAX_LANDMARKS,
} from '../../src/books/landmarks.ts';
import type { User } from '../accounts/accounts.ts';
import type { Unchecked } from '../answers.ts';
import { wholeNumber } from '../input/whole-number.ts';
import type { Book } from './book.ts';
import type { Copies, Copy } from './copies.ts';
import { signsOfPages, signsOfText } from './place-signs.ts';

/** A user who reads a book. */
export interface Reading {
  user: User;
  book: Book;
}

/** A reader's places in a book: in the text, and in the study mode. */
type Kind = keyof BookSigns;

/** Remembers where readers have stopped in their books, even if the authors change the text. */
export class ReadingPlaces {
  private readonly _copies: Copies;
  private readonly _signs = new WeakMap<Node, BookSigns>();

  constructor(copies: Copies) {
    this._copies = copies;
  }

  /** Call it when a reader gets the text. Returns the place where they go on reading. */
  open({ user, book }: Reading): BookSettings {
    const { subIndex, landmarks } = this._copies.open(user, book.id);
    const index = this.find('index', { user, book });
    const signs = this._signsOf(book);
    const isThere = !landmarks?.index || isSamePlace(signs.index, index, landmarks.index);
    return { bookmark_index: index, bookmark_subindex: isThere ? subIndex : 0, signs };
  }

  /**
   * Notes where a reader has stopped, and when. A device that was offline may tell it late. It may also show an older
   * text, and then counts the places of that one.
   */
  note(kind: Kind, reading: Reading | undefined, place: Partial<Copy>, { at, landmarks }: Unchecked<PlaceNote>): void {
    const copy = reading && this._copies.find(reading.user, reading.book.id);
    const now = Date.now();
    const time = wholeNumber(at, now) || now; // older versions of the app don't send it
    const last = copy?.stoppedAt?.[kind] ?? 0;
    if (!copy || (time < last && last <= now)) return;
    Object.assign(copy, place);
    copy.stoppedAt = { ...copy.stoppedAt, [kind]: time };
    const known = areLandmarks(landmarks) ? landmarks : landmarksAt(this._signsOf(reading.book)[kind], copy[kind]);
    copy.landmarks = { ...copy.landmarks, [kind]: known };
  }

  /** Where a reader has stopped, in the current text. */
  find(kind: Kind, reading: Reading | undefined): number {
    const copy = reading && this._copies.find(reading.user, reading.book.id);
    if (!copy) return 0;
    const landmarks = copy.landmarks?.[kind];
    return landmarks ? findAgain(this._signsOf(reading.book)[kind], copy[kind], landmarks) : copy[kind];
  }

  /** The page of the study mode where a reader has stopped. */
  findPage(reading: Reading | undefined): { upto: number; landmarks?: Landmarks } {
    const copy = reading && this._copies.find(reading.user, reading.book.id);
    return { upto: this.find('upto', reading), landmarks: copy?.landmarks?.upto };
  }

  private _signsOf(book: Book): BookSigns {
    const text = book.read();
    const signs = this._signs.get(text) ?? { index: signsOfText(text), upto: signsOfPages(text) };
    this._signs.set(text, signs);
    return signs;
  }
}

/** Older versions of the app send fewer landmarks. */
const areLandmarks = (given: unknown): given is Landmarks =>
  Array.isArray(given) && given.length <= MAX_LANDMARKS && given.every(Number.isInteger);

import type { Node } from 'prosemirror-model';
import type { BookSettings } from '../../src/books/contracts.ts';
import type { User } from '../accounts/accounts.ts';
import type { Session } from '../accounts/sessions.ts';
import { wholeNumber } from '../problems/marking.ts';
import type { Book } from './book.ts';
import type { Copies, Copy } from './copies.ts';
import { findAgain, isSamePlace, landmarksAt, signsOfPages, signsOfText } from './landmarks.ts';

/** The text of a book that a device shows. */
interface ShownText {
  device: string;
  bookId: number;
  text: Node;
}

/** A user who reads a book on one device. */
export interface Reading {
  user: User;
  session: Session;
  book: Book;
}

/** How many devices of a user can show an outdated text. */
const MAX_DEVICES = 4;

/** A reader's places in a book, in the text and in the study mode, with the functions that compute their signs. */
const SIGNS = { index: signsOfText, upto: signsOfPages };
type Kind = keyof typeof SIGNS;

/** Remembers where readers have stopped in their books, even if the authors change the text. */
export class ReadingPlaces {
  private readonly _copies: Copies;
  /** By user id, the latest first. Each device counts the places of the text that it shows. */
  private readonly _shown = new Map<number, ShownText[]>();
  private readonly _signs = { index: new WeakMap<Node, number[]>(), upto: new WeakMap<Node, number[]>() };

  constructor(copies: Copies) {
    this._copies = copies;
  }

  /** Call it when a device gets the current text. Returns the place where the user goes on reading. */
  open(reading: Reading): BookSettings {
    const { user, session, book } = reading;
    this.close(user, session);
    const shown = { device: session.device, bookId: book.id, text: book.read() };
    this._shown.set(user.id, [shown, ...(this._shown.get(user.id) ?? [])].slice(0, MAX_DEVICES));
    const { subIndex, landmarks } = this._copies.open(user, book.id);
    const index = this.find('index', reading);
    const isThere = !landmarks?.index || isSamePlace(this._signsOf('index', reading), index, landmarks.index);
    return { bookmark_index: index, bookmark_subindex: isThere ? subIndex : 0 };
  }

  /** Call it when a device opens the book in the editor, which always shows the current text. */
  close({ id }: User, { device }: Session): void {
    const others = this._shown.get(id)?.filter((shown) => shown.device !== device);
    if (others) this._shown.set(id, others);
  }

  /** Notes where a reader has stopped, and when. A device that was offline may tell it late. */
  note(kind: Kind, reading: Reading | undefined, place: Partial<Copy>, at: unknown): void {
    const copy = reading && this._copies.find(reading.user, reading.book.id);
    const now = Date.now();
    const time = wholeNumber(at, now) || now; // older versions of the app don't send it
    const last = copy?.stoppedAt?.[kind] ?? 0;
    if (!copy || (time < last && last <= now)) return;
    Object.assign(copy, place);
    copy.stoppedAt = { ...copy.stoppedAt, [kind]: time };
    copy.landmarks = { ...copy.landmarks, [kind]: landmarksAt(this._signsOf(kind, reading), copy[kind]) };
  }

  /** Where a reader has stopped, in the text that the device shows. */
  find(kind: Kind, reading: Reading | undefined): number {
    const copy = reading && this._copies.find(reading.user, reading.book.id);
    if (!copy) return 0;
    const landmarks = copy.landmarks?.[kind];
    return landmarks ? findAgain(this._signsOf(kind, reading), copy[kind], landmarks) : copy[kind];
  }

  private _signsOf(kind: Kind, { user, session, book }: Reading): number[] {
    const isShown = ({ device, bookId }: ShownText) => device === session.device && bookId === book.id;
    const text = this._shown.get(user.id)?.find(isShown)?.text ?? book.read();
    const signs = this._signs[kind].get(text) ?? SIGNS[kind](text);
    this._signs[kind].set(text, signs);
    return signs;
  }
}

import type { Node } from 'prosemirror-model';
import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { runningTime } from '../../foundation/time/running-time.ts';
import type { BookId } from '../contracts.ts';
import type { UnsentBooks } from '../unsent-books.ts';
import type { CollabSession } from './collab-session.ts';
import { writeUnsentText } from './unsent-text.ts';

/** The book that is written, as its editor has it. */
interface WrittenBook {
  readonly session: CollabSession;
  getId(): BookId;
  getTitle(): string;
  getDocument(): Node;
  /** The device has got room for what the service lacks, or has none any more. */
  roomChanged(): void;
}

/** With a good line the service has a change before it would be on the device. */
const PATIENCE_MS = 500;
/** Writing down a long book must not hold up who types: so many times as long as it took, nothing is written again. */
const REST = 10;
const log = new Logger('book-editor');

/** Sees to it that the device has what the service lacks: the page may go before the line is back. */
export class TextKeeper {
  /** Whether the device takes such texts, as far as it has said so. */
  hasRoom = false;
  /** Where the device has the open text. */
  place: string | undefined;
  private readonly _books: UnsentBooks;
  private readonly _book: WrittenBook;
  private _patience = PATIENCE_MS;
  private _waiting: ReturnType<typeof setTimeout> | undefined;
  /** Of the document, at the last update. */
  private _version = 0;

  constructor(books: UnsentBooks, book: WrittenBook, life: AbortSignal) {
    this._books = books;
    this._book = book;
    void this._watch(books.prepare());
    const hurry = () => this._waiting !== undefined && this.keep();
    document.addEventListener('visibilitychange', hurry, { signal: life });
    window.addEventListener('pagehide', hurry, { signal: life });
    onEnd(life, () => clearTimeout(this._waiting));
  }

  /** Another text is open, perhaps one that the device has kept in some place. */
  begin(place?: string): void {
    this._stopWaiting();
    this.place = place;
  }

  /** Call it whenever something was written or confirmed. */
  update(): void {
    const { hasUnconfirmed, version } = this._book.session;
    const isAnswered = version !== this._version;
    this._version = version;
    if (!hasUnconfirmed) this._forget();
    // The service is about to take the text as it stands now, and knows it again only so.
    else if (isAnswered && this.place !== undefined) this.keep();
    else {
      if (isAnswered) this._stopWaiting(); // a slow line is none that is gone, and a book can take long to write down
      this._waiting ??= setTimeout(() => this.keep(), this._patience);
    }
  }

  /** Writes all down that the service lacks. Gives the words of that, and what to call when nobody needs them any more. */
  keep(): { words: string; forget: () => void } {
    this._stopWaiting();
    const { session, getId, getTitle, getDocument } = this._book;
    const place = this._books.placeFor(getId(), this.place);
    this.place = place;
    const start = runningTime();
    const text = writeUnsentText(session.unconfirmed, getDocument());
    void this._watch(this._books.keep(place, getTitle(), text));
    this._patience = PATIENCE_MS + REST * (runningTime() - start);
    return { words: text.words, forget: () => this._books.forget(place) };
  }

  private _forget(): void {
    this._stopWaiting();
    if (this.place !== undefined) this._books.forget(this.place);
    this.place = undefined;
  }

  private async _watch(work: Promise<unknown>): Promise<void> {
    try {
      await work;
      this.hasRoom = true;
    } catch (error) {
      this.hasRoom = false;
      log.error(error, 'what the service lacks would not outlast the page');
    }
    this._book.roomChanged();
  }

  private _stopWaiting(): void {
    clearTimeout(this._waiting);
    this._waiting = undefined;
  }
}

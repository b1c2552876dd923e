import type { Node } from 'prosemirror-model';
import { onEnd } from '../../../foundation/lifetime.ts';
import { Logger } from '../../../foundation/logger.ts';
import { runningTime } from '../../../foundation/time/running-time.ts';
import type { BookId } from '../../contracts.ts';
import type { CollabSession } from '../together/collab-session.ts';
import type { UnsentBooks } from './unsent-books.ts';
import { writeUnsentText } from './unsent-text.ts';

/** The open book, as its editor has it. */
interface WrittenBook {
  readonly session: CollabSession;
  getId(): BookId;
  getTitle(): string;
  getDocument(): Node;
  /** Called when `hasRoom` may have changed. */
  roomChanged(): void;
}

/** With a good connection, the service confirms a change before this time is over, and the device needn't store it. */
const PATIENCE_MS = 500;
/** Storing a long book must not disturb a user who is typing. The pause after it is this many times as long. */
const PAUSE_FACTOR = 10;
const log = new Logger('book-editor');

/**
 * Stores the changes on the device that the service doesn't have yet, because the page may be closed before the
 * connection is back.
 */
export class UnsentSaver {
  /** Whether the device can store texts, as far as is known. */
  hasRoom = false;
  /** Where the device has stored the open text, if it has. */
  place: string | undefined;
  private readonly _books: UnsentBooks;
  private readonly _book: WrittenBook;
  private _patience = PATIENCE_MS;
  private _waiting: ReturnType<typeof setTimeout> | undefined;
  /** The version of the document at the last update. */
  private _version = 0;

  constructor(books: UnsentBooks, book: WrittenBook, life: AbortSignal) {
    this._books = books;
    this._book = book;
    void this._watch(books.prepare());
    const hurry = () => this._waiting !== undefined && this.save();
    document.addEventListener('visibilitychange', hurry, { signal: life });
    window.addEventListener('pagehide', hurry, { signal: life });
    onEnd(life, () => clearTimeout(this._waiting));
  }

  /** Call this when another text opens. `place` is where the device has stored it, if it has. */
  begin(place?: string): void {
    this._stopWaiting();
    this.place = place;
  }

  /** Call this whenever something was written or confirmed. */
  update(): void {
    const { hasUnconfirmed, version } = this._book.session;
    const isAnswered = version !== this._version;
    this._version = version;
    if (!hasUnconfirmed) this._forget();
    // The remaining steps have changed, and are about to be sent. A later page can only continue with the new form.
    else if (isAnswered && this.place !== undefined) this.save();
    else {
      if (isAnswered) this._stopWaiting(); // the connection works, even if slowly, and storing a book can take long
      this._waiting ??= setTimeout(() => this.save(), this._patience);
    }
  }

  /**
   * Stores all changes that the service doesn't have. Returns their text, and a function that deletes them from the
   * device.
   */
  save(): { words: string; forget: () => void } {
    this._stopWaiting();
    const { session, getId, getTitle, getDocument } = this._book;
    const place = this._books.placeFor(getId(), this.place);
    this.place = place;
    const start = runningTime();
    const text = writeUnsentText(session.unconfirmed, getDocument());
    void this._watch(this._books.keep(place, getTitle(), text));
    this._patience = PATIENCE_MS + PAUSE_FACTOR * (runningTime() - start);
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

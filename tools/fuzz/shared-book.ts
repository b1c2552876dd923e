import { isHistoryTransaction } from 'prosemirror-history';
import type { Node } from 'prosemirror-model';
import type { Command, EditorState, Transaction } from 'prosemirror-state';
import { SharedText, type TakenStep } from '../../service/books/shared-text.ts';
import { bookSchema, makeBareNode, makeNode, makeText } from '../../src/books/document/book-schema.ts';
import { UniqueUuidPlugin } from '../../src/books/editor/blocks/unique-uuids.ts';
import {
  type BegunText,
  CollabSession,
  type KnownText,
  type OwnSteps,
  type TakenSteps,
} from '../../src/books/editor/together/collab-session.ts';
import { UnconfirmedPlugin } from '../../src/books/editor/together/unconfirmed-steps.ts';
import { UndoGuardPlugin } from '../../src/books/editor/together/undo-guard.ts';
import { undoHistory } from '../../src/books/editor/together/undo-history.ts';
import { readUnsentText, type UnsentText, writeUnsentText } from '../../src/books/editor/unsent/unsent-text.ts';
import { readReply } from '../../src/foundation/net/read-reply.ts';
import { randomTimeId } from '../../src/foundation/util/ids.ts';
import { atOnce } from '../../src/foundation/util/slices.ts';

export const paragraph = (text = '') =>
  makeBareNode(bookSchema, 'paragraph', ...(text ? [makeText(bookSchema, text)] : []));

/** A game without a title. */
export const game = (pgn: string) => {
  const moves = makeNode(bookSchema, 'move_list', { 'data-type': 'game' }, makeText(bookSchema, pgn));
  const block = makeBareNode(bookSchema, 'move_list_block', moves);
  return makeNode(bookSchema, 'chess_game', { 'data-uuid': randomTimeId() }, block);
};

/** A book of one chapter. */
export function book(...blocks: Node[]): Node {
  const title = makeBareNode(bookSchema, 'chapter_title', makeText(bookSchema, 'One'));
  const chapter = makeBareNode(bookSchema, 'chapter', title, ...blocks);
  return makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', chapter));
}

/** A book that several people write. The test decides when messages arrive, and may end the service at any time. */
export class SharedBook {
  readonly writers: Writer[] = [];
  /** The service refuses longer messages. */
  maxMessageLength = Infinity;
  /** The service sends the whole book to writers who have missed more. */
  maxMissedSteps = Infinity;
  private _text: SharedText;
  /** What the service has stored. */
  private _saved = '';

  constructor(document: Node) {
    this._text = new SharedText(document.toJSON(), 1);
    this._save();
  }

  get document(): Node {
    return this._text.document;
  }

  get version(): number {
    return this._text.version;
  }

  take({ version, steps, clientID }: OwnSteps): void {
    const taken = atOnce(this._text.take(version, JSON.parse(JSON.stringify(steps)), clientID));
    if (!taken) return;
    this._save();
    for (const writer of this.writers) writer.hear({ version: this.version, steps: taken });
  }

  ownVersionOf(clientId: unknown): number | undefined {
    return this._text.ownVersionOf(clientId);
  }

  since(version: number | undefined): TakenStep[] | undefined {
    return this.version - (version ?? 0) > this.maxMissedSteps ? undefined : this._text.since(version);
  }

  /** Kills the service. Another one goes on with what was stored. */
  restart(): void {
    const { text, version, latest, editors } = JSON.parse(this._saved);
    this._text = new SharedText(text, version, latest, [], editors);
    for (const writer of this.writers) writer.cut();
  }

  /** Delivers all messages. */
  settle(): void {
    for (const writer of this.writers) {
      writer.compose(false);
      writer.reconnect();
    }
    const step = () => this.writers.flatMap((writer) => [0, 1, 2].map((kind) => writer.deliver(kind)));
    while (step().some(Boolean));
  }

  private _save(): void {
    const { document: text, version, latest, editors } = this._text;
    this._saved = JSON.stringify({ text, version, latest, editors });
  }
}

/** A message as its receiver reads it. */
const overTheLine = <Message>(message: Message): Message =>
  message === undefined ? message : (readReply(JSON.stringify(message)) as Message);

/** One of the people who write a book, with a connection of their own. */
export class Writer {
  state!: EditorState;
  session!: CollabSession;
  /** False if the page has no time left to store what has changed. */
  keepsText = true;
  private readonly _shared: SharedBook;
  private readonly _name: string;
  private _pages = 0;
  /** What the device has stored of the text that isn't confirmed yet. */
  private _kept: (() => UnsentText) | undefined;
  private _isConnected = true;
  private _isInWord = false;
  private _out: (() => void)[] = [];
  private _in: (() => void)[] = [];
  /** The replies to reloads. They have a queue of their own, because newer steps may arrive before them. */
  private _answers: (() => void)[] = [];

  constructor(shared: SharedBook, name: string) {
    this._shared = shared;
    this._name = name;
    this._open(shared);
    shared.writers.push(this);
  }

  private _open(text: BegunText): void {
    const shared = this._shared;
    this.session = new CollabSession(`${this._name} ${this._pages++}`, {
      getState: () => this.state,
      show: (state) => this._show(state),
      mustWait: () => this._isInWord,
      isConnected: () => this._isConnected,
      send: (steps) => {
        const isTooLong = JSON.stringify(steps).length > shared.maxMessageLength;
        this._out.push(() => (isTooLong ? this.session.sendLess() : shared.take(steps)));
      },
      reload: (known) => void this._out.push(() => this._answer(shared, known)),
    });
    const plugins = [UnconfirmedPlugin, UndoGuardPlugin, UniqueUuidPlugin, undoHistory()];
    this.state = this.session.begin(plugins, text);
  }

  /** Closes the page and opens the book in a new one, with the text that this or another page has stored. */
  renewPage(stored: Writer = this): void {
    const kept = stored._kept;
    this.cut();
    this._isConnected = true;
    this._open(kept ? readUnsentText(bookSchema, kept()) : this._shared);
    if (kept) this.session.catchUp();
    this.keepsText = true;
  }

  readonly dispatch = (transaction: Transaction): void => this._show(this.state.apply(transaction));

  /** Runs a command. Returns whether this has undone or redone something. */
  edit(command: Command): boolean {
    let isUndo = false;
    command(this.state, (transaction) => {
      isUndo = isHistoryTransaction(transaction);
      this.dispatch(transaction);
    });
    return isUndo;
  }

  private _show(state: EditorState): void {
    this.state = state;
    this.session.sendOwn();
    if (!this.session.hasUnconfirmed) this._kept = undefined;
    else if (this.keepsText) {
      const { unconfirmed } = this.session;
      this._kept = () => writeUnsentText(unconfirmed, state.doc);
    }
  }

  private _answer(shared: SharedBook, { version: since, clientID }: KnownText): void {
    const { document, version } = shared;
    const steps = overTheLine(shared.since(since));
    const ownVersion = shared.ownVersionOf(clientID);
    this._answers.push(() =>
      steps ? this.session.resume({ version, steps }) : this.session.merge(document, version, ownVersion),
    );
  }

  hear(taken: TakenSteps): void {
    const news = overTheLine(taken);
    if (this._isConnected) this._in.push(() => this.session.receive(news));
  }

  /**
   * Delivers the oldest message of a kind: 0 goes to the service, 1 comes from it, and 2 is the reply to a reload.
   * Returns false if there is none.
   */
  deliver(kind: number): boolean {
    const message = [this._out, this._in, this._answers][kind]?.shift();
    message?.();
    return message !== undefined;
  }

  /** Begins or ends a word on a phone's keyboard. What others write meanwhile shows at its end. */
  compose(isInWord: boolean): void {
    this._isInWord = isInWord;
    if (!isInWord) this.session.goOn();
  }

  /** Cuts the connection. All messages on their way are lost. */
  cut(): void {
    this._isConnected = false;
    this._out = [];
    this._in = [];
    this._answers = [];
  }

  reconnect(): void {
    if (this._isConnected) return;
    this._isConnected = true;
    this.session.catchUp();
  }
}

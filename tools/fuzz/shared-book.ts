import type { Node } from 'prosemirror-model';
import type { Command, EditorState, Transaction } from 'prosemirror-state';
import { SharedText, type TakenStep } from '../../service/books/shared-text.ts';
import { bookSchema, makeBareNode, makeNode, makeText } from '../../src/books/document/book-schema.ts';
import {
  type BegunText,
  CollabSession,
  type OwnSteps,
  type TakenSteps,
} from '../../src/books/editor/collab-session.ts';
import { OthersTextPlugin } from '../../src/books/editor/others-text.ts';
import { ownHistory } from '../../src/books/editor/own-history.ts';
import { UniqueUuidPlugin } from '../../src/books/editor/unique-uuids.ts';
import { readUnsentText, type UnsentText, writeUnsentText } from '../../src/books/editor/unsent-text.ts';
import { readReply } from '../../src/foundation/net/read-reply.ts';
import { randomTimeId } from '../../src/foundation/util/ids.ts';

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

/** A book that several people write. Messages travel as slowly as the test wants, and the service may end at any time. */
export class SharedBook {
  readonly writers: Writer[] = [];
  private _text: SharedText;
  /** What the service has on its disk. */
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
    const taken = this._text.take(version, JSON.parse(JSON.stringify(steps)), clientID);
    if (!taken) return;
    this._save();
    for (const writer of this.writers) writer.hear({ version: this.version, steps: taken });
  }

  since(version: number | undefined): TakenStep[] | undefined {
    return this._text.since(version);
  }

  /** The service is killed, and another one goes on with what is on the disk. */
  restart(): void {
    const { text, version, latest } = JSON.parse(this._saved);
    this._text = new SharedText(text, version, latest);
    for (const writer of this.writers) writer.cut();
  }

  /** Lets everything arrive. */
  settle(): void {
    for (const writer of this.writers) writer.reconnect();
    const step = () => this.writers.flatMap((writer) => [0, 1, 2].map((kind) => writer.deliver(kind)));
    while (step().some(Boolean));
  }

  private _save(): void {
    const { document: text, version, latest } = this._text;
    this._saved = JSON.stringify({ text, version, latest });
  }
}

/** A message as its receiver reads it. */
const overTheLine = <Message>(message: Message): Message =>
  message === undefined ? message : (readReply(JSON.stringify(message)) as Message);

/** One of those who write a book, with a line of his own. */
export class Writer {
  state!: EditorState;
  session!: CollabSession;
  /** False when his page has no time any more to write down what has changed. */
  keepsText = true;
  private readonly _shared: SharedBook;
  private readonly _name: string;
  private _pages = 0;
  /** What his device keeps of the text that is not confirmed. */
  private _kept: (() => UnsentText) | undefined;
  private _isConnected = true;
  private _out: (() => void)[] = [];
  private _in: (() => void)[] = [];
  /** The answer to a reload takes its time: newer steps may come first. */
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
      isConnected: () => this._isConnected,
      send: (steps) => void this._out.push(() => shared.take(steps)),
      reload: (since) => void this._out.push(() => this._answer(shared, since)),
    });
    const plugins = [this.session.plugin, UniqueUuidPlugin, OthersTextPlugin, ownHistory()];
    this.state = this.session.begin(plugins, text);
  }

  /** His page goes, and he opens the book in a new one. */
  renewPage(): void {
    this.cut();
    this._isConnected = true;
    this._open(this._kept ? readUnsentText(bookSchema, this._kept()) : this._shared);
    if (this._kept) this.session.catchUp();
    this.keepsText = true;
  }

  readonly dispatch = (transaction: Transaction): void => this._show(this.state.apply(transaction));

  /** Runs a command. True when it has undone or redone something. */
  edit(command: Command): boolean {
    let isUndo = false;
    command(this.state, (transaction) => {
      isUndo = transaction.getMeta('history$') !== undefined;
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

  private _answer(shared: SharedBook, since: number | undefined): void {
    const { document, version } = shared;
    const steps = overTheLine(shared.since(since));
    this._answers.push(() => (steps ? this.session.resume({ version, steps }) : this.session.merge(document, version)));
  }

  hear(taken: TakenSteps): void {
    const news = overTheLine(taken);
    if (this._isConnected) this._in.push(() => this.session.receive(news));
  }

  /** Lets the oldest message of a kind arrive; false when there was none. */
  deliver(kind: number): boolean {
    const message = [this._out, this._in, this._answers][kind]?.shift();
    message?.();
    return message !== undefined;
  }

  /** What is on its way in either direction is gone. */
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

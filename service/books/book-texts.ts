import type { SentSteps } from '../../src/books/editor/editor-messages.ts';
import type { Unchecked } from '../answers.ts';
import type { Store } from '../storage/store.ts';
import { untracked } from '../storage/tracking.ts';
import { MAX_KEPT_STEPS, SharedText, type TakenStep } from './shared-text.ts';

/** The text of a book when it was last saved as a whole. Later steps are saved one by one. */
interface KeptText {
  /**
   * The document as JSON, because its record would take several times the memory. Older data have the record itself: read
   * it with `untracked`, or the store would track each of its millions of parts.
   */
  text: string | object;
  version: number;
  /** In characters. */
  size: number;
  /** Missing in older data. */
  editors?: SharedText['editors'];
}

/** After this many steps, the text is saved as a whole again. */
const STEPS_BETWEEN = 100;

/** How many characters a value takes in the storage. */
export const sizeOf = (value: unknown) => JSON.stringify(value).length;

/** The text of a new book, ready to be kept. */
export interface NewText extends KeptText {
  shared: SharedText;
}

/** Makes the text of a new book from a record, step by step. Throws if the record is no book. */
export function* readText(record: unknown): Generator<void, NewText> {
  const shared = new SharedText(record);
  yield;
  const text = JSON.stringify(shared.document);
  yield;
  return { shared, text, version: shared.version, size: text.length };
}

/** Stores the texts of the books that users write, by book id. */
export class BookTexts {
  private readonly _store: Store;
  private readonly _texts = new Map<number, SharedText>();
  private readonly _kept: Record<string, KeptText>;

  constructor(store: Store) {
    this._store = store;
    this._kept = store.records('book-texts');
  }

  add(id: number, { shared, ...kept }: NewText): void {
    this._kept[id] = kept;
    this._texts.set(id, shared);
    this._store.ifUndone(() => this._texts.delete(id));
  }

  /** All that is stored of a text, as JSON can write it. */
  recordOf(id: number): unknown {
    return [untracked(this._kept)[id], untracked(this._stepsOf(id))];
  }

  of(id: number): SharedText {
    const known = this._texts.get(id);
    if (known) return known;
    const { text: kept, version, editors } = untracked(this._kept)[id] as KeptText;
    const record = typeof kept === 'string' ? JSON.parse(kept) : kept;
    const latest: TakenStep[] = [];
    const later: TakenStep[] = [];
    for (const [number, step] of Object.entries(untracked(this._stepsOf(id)))) {
      (Number(number) <= version ? latest : later).push(step);
    }
    const text = new SharedText(record, version, latest, later, editors);
    this._texts.set(id, text);
    return text;
  }

  /**
   * Applies an editor's steps, and saves them all together. Works step by step, on only one message for a book at a time.
   * `growth` is by how many characters the book has grown. Undefined if the steps were made on an outdated version. Call
   * `saveWhole` afterwards.
   */
  *take(
    id: number,
    { version, steps, clientID }: Unchecked<SentSteps>,
  ): Generator<void, { taken: TakenStep[]; growth: number } | undefined> {
    const text = this.of(id);
    const taken = yield* text.take(version, steps, clientID);
    if (!taken || this._texts.get(id) !== text) return undefined; // deleted meanwhile
    this._store.ifUndone(() => this._texts.delete(id));
    const kept = this._stepsOf(id);
    for (const [i, step] of taken.entries()) kept[text.version - taken.length + i + 1] = step;
    return { taken, growth: taken.reduce((sum, step) => sum + sizeOf(step), 0) };
  }

  /** Saves the text as a whole, if many steps have changed it. Returns by how many characters the book has grown. */
  *saveWhole(id: number): Generator<void, number> {
    const shared = this.of(id);
    const { document, version, editors } = shared;
    if (version - (this._kept[id]?.version ?? 0) < STEPS_BETWEEN) return 0;
    yield;
    const text = JSON.stringify(document);
    yield;
    if (this._texts.get(id) !== shared) return 0; // deleted meanwhile, or the steps could not be saved
    let growth = text.length - (this._kept[id]?.size ?? 0);
    this._kept[id] = { text, version, size: text.length, editors };
    const steps = this._stepsOf(id);
    for (const [number, step] of Object.entries(untracked(steps))) {
      if (Number(number) > version - MAX_KEPT_STEPS) continue;
      growth -= sizeOf(step);
      delete steps[number];
    }
    return growth;
  }

  remove(id: number): void {
    this._texts.delete(id);
    delete this._kept[id];
    const steps = this._stepsOf(id);
    for (const number of Object.keys(steps)) delete steps[number];
  }

  /** The latest steps, by the version that each has led to. Editors that reconnect need them, too. */
  private _stepsOf(id: number): Record<string, TakenStep> {
    return this._store.records(`steps of book ${id}`);
  }
}

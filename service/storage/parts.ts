/** How much stays in memory although nobody uses it, as JSON in characters. In memory, it takes two or three times that. */
const MAX_UNUSED_SIZE = 30_000_000;

/** Counts for each part in addition to its rows and its name: empty ones take memory, too. */
const EXTRA_SIZE = 1000;

interface Part {
  content: WeakRef<object>;
  /** The sizes of its rows as JSON, and their sum. */
  sizes: Map<string, number>;
  size: number;
}

/**
 * The parts of the store that are in memory. A part stays while anybody holds it or an object in it, so that all get the
 * same objects. Of the others, those that were used last stay.
 */
export class Parts {
  private readonly _maxUnusedSize: number;
  private readonly _all = new Map<string, Part>();
  /** What was used lately, the latest last. */
  private readonly _latest = new Map<string, object>();
  private _latestSize = 0;
  private readonly _pinned = new Map<string, object>();
  private readonly _collected = new FinalizationRegistry<string>((name) => {
    if (!this._all.get(name)?.content.deref()) this._all.delete(name); // otherwise it has been read again
  });

  constructor(maxUnusedSize = MAX_UNUSED_SIZE) {
    this._maxUnusedSize = maxUnusedSize;
  }

  get(name: string): object | undefined {
    const content = this._all.get(name)?.content.deref();
    if (content) this._use(name, content);
    return content;
  }

  /** Adds a part that has been read. `sizes` are those of its rows. */
  add(name: string, content: object, sizes: Map<string, number>): void {
    const size = [...sizes.values()].reduce((sum, each) => sum + each, 0);
    this._all.set(name, { content: new WeakRef(content), sizes, size });
    this._collected.register(content, name);
    this._use(name, content);
  }

  /** Keeps a part in memory until it is deleted. */
  pin(name: string, content: object): void {
    this._pinned.set(name, content);
  }

  /** Forgets a part, even if somebody holds it. Returns the function that undoes that. */
  delete(name: string): () => void {
    const part = this._all.get(name);
    const [content, pinned] = [part?.content.deref(), this._pinned.get(name)];
    this._leave(name);
    this._pinned.delete(name);
    this._all.delete(name);
    return () => {
      if (!part || !content) return;
      this._all.set(name, part);
      if (pinned) this.pin(name, pinned);
      this._use(name, content);
    };
  }

  sizeOf(name: string): number {
    return this._all.get(name)?.size ?? 0;
  }

  /** Notes the size of a row that was written, or 0 if it was deleted. */
  resize(name: string, key: string, size: number): void {
    const part = this._all.get(name);
    if (!part) return;
    const growth = size - (part.sizes.get(key) ?? 0);
    if (size > 0) part.sizes.set(key, size);
    else part.sizes.delete(key);
    part.size += growth;
    if (!this._latest.has(name)) return;
    this._latestSize += growth;
    this._trim();
  }

  /** The names and contents of all parts in memory. */
  *[Symbol.iterator](): Generator<[name: string, content: object]> {
    for (const [name, { content }] of this._all) {
      const known = content.deref();
      if (known) yield [name, known];
    }
  }

  private _use(name: string, content: object): void {
    this._leave(name);
    this._latest.set(name, content);
    this._latestSize += this._memoryOf(name);
    this._trim();
  }

  private _trim(): void {
    for (const name of this._latest.keys()) {
      if (this._latestSize <= this._maxUnusedSize) break;
      this._leave(name);
    }
  }

  private _leave(name: string): void {
    if (this._latest.delete(name)) this._latestSize -= this._memoryOf(name);
  }

  /** The name may come from outside, and be longer than all rows. */
  private _memoryOf(name: string): number {
    return this.sizeOf(name) + name.length + EXTRA_SIZE;
  }
}

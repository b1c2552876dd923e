/** Called before each change, with the function that undoes it. */
export type Listener = (takeBack: () => void) => void;

/** Returns the listener for what stands under a key of an object. */
type ListenerOf = (key: string) => Listener;

type Fields = Record<PropertyKey, unknown>;

// A message may change everything that it can reach, even much later and through an object that it has kept: a game's
// clock runs out, or an engine has judged a move. Only a proxy notices all of this by itself.
const watchers = new WeakMap<object, object>();
const originals = new WeakMap<object, object>();
/** By original. A moved object gets the listener of its new place, even for changes through its old watcher. */
const listeners = new WeakMap<object, ListenerOf>();

/** Returns a proxy of an object that reports all changes to it, and to everything that it holds. */
export function track<Item extends object>(original: Item, listenerOf: ListenerOf): Item {
  const watcher = new Proxy(original, WATCH as ProxyHandler<Item>);
  watchers.set(original, watcher);
  originals.set(watcher, original);
  listeners.set(original, listenerOf);
  return watcher;
}

type Unchanging<Item> = Item extends unknown[]
  ? Item
  : Item extends object
    ? { readonly [Name in keyof Item]: Unchanging<Item[Name]> }
    : Item;

/** The object without its proxy. Reading much of it is several times as fast, but changes would not be noticed. */
export function untracked<Item extends object>(item: Item): Unchanging<Item> {
  return (originals.get(item) ?? item) as Unchanging<Item>;
}

/** The records that fit. Fast even if there are many records. */
export function recordsWhere<Item extends object>(
  records: Record<string, Item>,
  fits: (item: Item) => boolean,
): Item[] {
  const originals = untracked(records);
  const keys = Object.keys(originals).filter((key) => fits(originals[key] as Item));
  return keys.map((key) => records[key] as Item);
}

/** A record together with properties that are stored elsewhere. */
export function beside<Item extends object, More extends object>(record: Item, more: More): Item & More {
  return Object.create(record, Object.getOwnPropertyDescriptors(more));
}

/** Whether changes inside a value can be tracked. Objects of classes, such as documents, are stored as a whole. */
function isTrackable(value: unknown): value is Fields {
  if (typeof value !== 'object' || value === null) return false;
  const kind = Object.getPrototypeOf(value);
  return kind === Object.prototype || kind === Array.prototype || kind === null;
}

const listenerAt = (target: object, key: PropertyKey) => (listeners.get(target) as ListenerOf)(String(key));

const WATCH: ProxyHandler<Fields> = {
  get(target, key) {
    const value = target[key];
    if (typeof value !== 'object' || value === null) return value;
    const known = watchers.get(value);
    if (known || !isTrackable(value)) return known ?? value;
    const listener = listenerAt(target, key);
    return track(value, () => listener);
  },
  set(target, key, given) {
    const value = typeof given === 'object' && given !== null ? untracked(given) : given;
    if (Object.hasOwn(target, key) && Object.is(target[key], value)) return true;
    const listener = listenerAt(target, key);
    listener(wayBack(target, key, listener));
    settle(value, listener);
    target[key] = value;
    return true;
  },
  deleteProperty(target, key) {
    const listener = listenerAt(target, key);
    if (Object.hasOwn(target, key)) listener(wayBack(target, key, listener));
    return delete target[key];
  },
};

/** Lets a new value, and everything in it, report to its new place. Parts of it may come from elsewhere. */
function settle(value: unknown, listener: Listener): void {
  if (!isTrackable(value)) return;
  if (listeners.has(value)) listeners.set(value, () => listener); // otherwise, it gets its listener when it is read
  for (const [key, item] of Object.entries(value)) {
    if (typeof item !== 'object' || item === null) continue;
    const original = untracked(item);
    if (original !== item) value[key] = original;
    settle(original, listener);
  }
}

function wayBack(target: Fields, key: PropertyKey, listener: Listener): () => void {
  const before = target[key];
  const isNew = !Object.hasOwn(target, key);
  const length = Array.isArray(target) ? target.length : undefined;
  const items = length !== undefined && key === 'length' ? Object.entries(target) : [];
  return () => {
    if (isNew) delete target[key];
    else target[key] = before;
    settle(before, listener); // it may have been moved elsewhere since
    for (const [i, item] of items) target[i] = item;
    if (length !== undefined) target.length = length;
  };
}

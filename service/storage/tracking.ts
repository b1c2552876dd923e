/** Where something is kept. */
export interface Place {
  /** Hears of each change before it is made, with the way to take it back. */
  changes(undo: () => void): void;
  /** The place of what stands there under a key. */
  under(key: string): Place;
}

type Fields = Record<PropertyKey, unknown>;

const watchers = new WeakMap<object, object>();
const originals = new WeakMap<object, object>();
const places = new WeakMap<object, Place>();

/** Gives an object like the original that passes on what is done to it, and to all that it holds. */
export function track<Item extends object>(original: Item, place: Place): Item {
  const watcher = new Proxy(original, WATCH as ProxyHandler<Item>);
  watchers.set(original, watcher);
  originals.set(watcher, original);
  places.set(original, place);
  return watcher;
}

/** The same object for reading much of it: several times as fast, but what is done to it is not noticed. */
export function untracked<Item extends object>(item: Item): Item {
  return (originals.get(item) as Item | undefined) ?? item;
}

/** Those of many records that fit. */
export function recordsWhere<Item extends object>(
  records: Record<string, Item>,
  fits: (item: Item) => boolean,
): Item[] {
  const originals = untracked(records);
  const keys = Object.keys(originals).filter((key) => fits(originals[key] as Item));
  return keys.map((key) => records[key] as Item);
}

/** A record with something beside it that is kept elsewhere. */
export function beside<Item extends object, More extends object>(record: Item, more: More): Item & More {
  return Object.create(record, Object.getOwnPropertyDescriptors(more));
}

const placeOf = (target: object, key: PropertyKey) => (places.get(target) as Place).under(String(key));

/** Objects of classes, such as documents, are kept as their records, and handed out as they are. */
function isTrackable(value: unknown): value is Fields {
  if (typeof value !== 'object' || value === null) return false;
  const kind = Object.getPrototypeOf(value);
  return kind === Object.prototype || kind === Array.prototype || kind === null;
}

const WATCH: ProxyHandler<Fields> = {
  get(target, key) {
    const value = target[key];
    if (typeof value !== 'object' || value === null) return value;
    const known = watchers.get(value);
    if (known || originals.has(value) || !isTrackable(value)) return known ?? value;
    return track(value, placeOf(target, key));
  },
  set(target, key, given) {
    const value = typeof given === 'object' && given !== null ? untracked(given) : given;
    if (Object.hasOwn(target, key) && Object.is(target[key], value)) return true;
    const place = placeOf(target, key);
    place.changes(wayBack(target, key, place));
    settle(value, place);
    target[key] = value;
    return true;
  },
  deleteProperty(target, key) {
    const place = placeOf(target, key);
    if (Object.hasOwn(target, key)) place.changes(wayBack(target, key, place));
    return delete target[key];
  },
};

/** What comes in may hold what was kept elsewhere. */
function settle(value: unknown, place: Place): void {
  if (!isTrackable(value)) return;
  places.set(value, place);
  for (const [key, item] of Object.entries(value)) {
    if (typeof item !== 'object' || item === null) continue;
    const original = untracked(item);
    if (original !== item) value[key] = original;
    settle(original, place);
  }
}

function wayBack(target: Fields, key: PropertyKey, place: Place): () => void {
  const before = target[key];
  const isNew = !Object.hasOwn(target, key);
  const length = Array.isArray(target) ? target.length : undefined;
  const items = length !== undefined && key === 'length' ? Object.entries(target) : [];
  return () => {
    if (isNew) delete target[key];
    else target[key] = before;
    settle(before, place); // it may have been moved elsewhere
    for (const [i, item] of items) target[i] = item;
    if (length !== undefined) target.length = length;
  };
}

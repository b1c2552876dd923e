import type { Node } from 'prosemirror-model';
import type { Mapping, StepMap } from 'prosemirror-transform';

/** A part of a document. */
export interface Range {
  from: number;
  to: number;
}

/** Text that somebody has written in a document which has changed since. */
export interface Written {
  doc: Node;
  /** Where the text is in `doc`. */
  ranges: readonly Range[];
  /** Maps positions in `doc` to the present document. */
  toResult: Mapping;
  /** Where its author goes on writing in `doc`. */
  cursor?: number | undefined;
}

export const overlap = (a: Range, b: Range): Range => ({ from: Math.max(a.from, b.from), to: Math.min(a.to, b.to) });
export const overlaps = (a: Range, b: Range) => a.from < b.to && b.from < a.to;
export const rangeOf = (node: Node, place: number): Range => ({ from: place, to: place + node.nodeSize });

/** A part of a document. `now` is where it is after some changes, or undefined if it is gone. */
interface Piece extends Range {
  now: Range | undefined;
}

/** Maps ranges to their places in a changed document: exactly to the pieces that still exist, in their order there. */
export const moved = (ranges: readonly Range[], way: Mapping): Range[] =>
  joined(piecesOf(ranges, way).flatMap(({ now }) => now ?? []));

/** The parts of ranges that don't exist any more in a changed document. */
export const goneFrom = (ranges: readonly Range[], way: Mapping): Range[] =>
  joined(piecesOf(ranges, way).filter(({ now }) => !now));

const piecesOf = (ranges: readonly Range[], way: Mapping): Piece[] =>
  ranges.flatMap((range) => (range.from < range.to ? follow(range, range.from, way, way.from) : []));

/**
 * Follows a range through the changes of `way` from the index `first` on, and cuts it where something in it changes. Before
 * these changes, it is at `place`.
 */
function follow(range: Range, place: number, way: Mapping, first: number): Piece[] {
  const size = range.to - range.from;
  let start = place;
  for (let i = first; i < way.to; i++) {
    const map = way.maps[i] as StepMap;
    const end = start + size;
    const changes: Range[] = [];
    map.forEach((from, to) => void (from < end && to > start && changes.push({ from, to })));
    if (changes.length > 0) return cut(range, start, way, i, changes);
    start = map.map(start, 1);
  }
  return [{ ...range, now: { from: start, to: start + size } }];
}

/** Cuts a range where the changes of one step begin and end, and follows the pieces from there on. */
function cut(range: Range, start: number, way: Mapping, index: number, changes: readonly Range[]): Piece[] {
  const map = way.maps[index] as StepMap;
  const mirror = way.getMirror(index);
  // What one step deletes, a later one may restore.
  const restored = mirror !== undefined && mirror > index && mirror < way.to ? mirror : undefined;
  const end = start + range.to - range.from;
  const part = (from: number, to: number) => ({ from: range.from + from - start, to: range.from + to - start });
  const pieces: Piece[] = [];
  let done = start;
  const leave = (to: number) => {
    if (done < to) pieces.push(...follow(part(done, to), map.map(done, 1), way, index + 1));
  };
  for (const change of changes) {
    const { from, to } = overlap(change, { from: start, to: end });
    leave(from);
    done = to;
    if (from === to) continue;
    if (restored === undefined) pieces.push({ ...part(from, to), now: undefined });
    else {
      const place = way.slice(index, restored + 1).map(from, 1);
      pieces.push(...follow(part(from, to), place, way, restored + 1));
    }
  }
  leave(end);
  return pieces;
}

/** Sorts ranges, and joins those that touch each other. */
function joined(ranges: readonly Range[]): Range[] {
  const all: Range[] = [];
  for (const { from, to } of [...ranges].sort((a, b) => a.from - b.from)) {
    const last = all.at(-1);
    if (last && from <= last.to) last.to = Math.max(last.to, to);
    else all.push({ from, to });
  }
  return all;
}

/** The ranges that some steps have added, in the document after the last of them. */
export function addedBy(maps: readonly StepMap[]): Range[] {
  let ranges: Range[] = [];
  for (const map of maps) {
    const [replaced, added]: [Range[], Range[]] = [[], []];
    map.forEach((oldFrom, oldTo, from, to) => {
      replaced.push({ from: oldFrom, to: oldTo });
      if (from < to) added.push({ from, to });
    });
    const left = without(ranges, replaced).map(({ from, to }) => ({ from: map.map(from, 1), to: map.map(to, -1) }));
    ranges = joined([...left, ...added]);
  }
  return ranges;
}

/** Cuts some ranges out of others, and returns what is left. */
export function without(parts: readonly Range[], others: readonly Range[]): Range[] {
  let rest = [...parts];
  for (const other of others) {
    rest = rest.flatMap((part) =>
      overlaps(part, other)
        ? [
            { from: part.from, to: other.from },
            { from: other.to, to: part.to },
          ].filter(({ from, to }) => from < to)
        : part,
    );
  }
  return rest;
}

/** Whether there is text or a picture where two ranges overlap. */
export function holdsText(doc: Node, a: Range, b: Range): boolean {
  let isFound = false;
  const { from, to } = overlap(a, b);
  if (from >= to) return false;
  doc.nodesBetween(from, to, (node) => {
    isFound ||= node.isText || node.type.name === 'image';
    return !isFound;
  });
  return isFound;
}

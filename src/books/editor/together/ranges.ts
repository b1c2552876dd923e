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
  cursor: number;
}

export const overlap = (a: Range, b: Range): Range => ({ from: Math.max(a.from, b.from), to: Math.min(a.to, b.to) });
export const overlaps = (a: Range, b: Range) => a.from < b.to && b.from < a.to;
export const sizeOf = (ranges: readonly Range[]) => ranges.reduce((sum, { from, to }) => sum + to - from, 0);
export const rangeOf = (node: Node, place: number): Range => ({ from: place, to: place + node.nodeSize });

/** A part of a range, while it is followed through changes. */
interface Part extends Range {
  /** Where it is before the change with the index `next`. Undefined if that change has deleted it. */
  place: number | undefined;
  next: number;
}

/** Maps ranges to their places in a changed document: exactly to the pieces that still exist, in their order there. */
export const moved = (ranges: readonly Range[], way: Mapping): Range[] =>
  joined(
    follow(ranges, way).flatMap(({ from, to, place }) =>
      place === undefined ? [] : { from: place, to: place + to - from },
    ),
  );

/** The parts of ranges that don't exist any more in a changed document. */
export const goneFrom = (ranges: readonly Range[], way: Mapping): Range[] =>
  joined(follow(ranges, way).filter(({ place }) => place === undefined));

/** The index of the last change that deletes something in the ranges, or -1. */
export const lastDeletion = (ranges: readonly Range[], way: Mapping): number =>
  Math.max(-1, ...follow(ranges, way).flatMap(({ place, next }) => (place === undefined ? next : [])));

/** Follows ranges through the changes of `way`, and cuts them where something in them changes. */
function follow(ranges: readonly Range[], way: Mapping): Part[] {
  const followed: Part[] = [];
  const waiting: Part[] = ranges.map((range) => ({ ...range, place: range.from, next: way.from }));
  for (let part = waiting.pop(); part; part = waiting.pop()) {
    const { from, to } = part;
    let { place, next } = part;
    const changes: Range[] = [];
    for (; place !== undefined && next < way.to; next++) {
      const whole = { from: place, to: place + to - from };
      const map = way.maps[next] as StepMap;
      map.forEach(
        (start, end) => void (start < whole.to && end > whole.from && changes.push({ from: start, to: end })),
      );
      if (changes.length > 0) break;
      place = map.map(place, 1);
    }
    if (place !== undefined && changes.length > 0) waiting.push(...cut({ from, to, place, next }, way, changes));
    else if (from < to) followed.push({ from, to, place, next });
  }
  return followed;
}

/** Cuts a part of a range where the changes of the next step begin and end. */
function cut({ from, to, place, next }: Part & { place: number }, way: Mapping, changes: readonly Range[]): Part[] {
  const map = way.maps[next] as StepMap;
  const mirror = way.getMirror(next);
  // What one step deletes, a later one may restore.
  const restored = mirror !== undefined && mirror > next && mirror < way.to ? mirror : undefined;
  const whole = { from: place, to: place + to - from };
  const parts: Part[] = [];
  const add = (start: number, end: number, now: Pick<Part, 'place' | 'next'>) =>
    start < end && parts.push({ from: from + start - place, to: from + end - place, ...now });
  let done = place;
  for (const change of [...changes, { from: whole.to, to: whole.to }]) {
    const gone = overlap(change, whole);
    add(done, gone.from, { place: map.map(done, 1), next: next + 1 });
    if (restored === undefined) add(gone.from, gone.to, { place: undefined, next });
    else add(gone.from, gone.to, { place: way.slice(next, restored + 1).map(gone.from, 1), next: restored + 1 });
    done = gone.to;
  }
  return parts;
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

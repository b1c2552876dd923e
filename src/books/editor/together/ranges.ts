import type { Node } from 'prosemirror-model';
import type { Mappable, StepMap } from 'prosemirror-transform';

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
  toResult: Mappable;
  /** Where its author goes on writing in `doc`. */
  cursor?: number | undefined;
}

export const overlap = (a: Range, b: Range): Range => ({ from: Math.max(a.from, b.from), to: Math.min(a.to, b.to) });
export const overlaps = (a: Range, b: Range) => a.from < b.to && b.from < a.to;
export const rangeOf = (node: Node, place: number): Range => ({ from: place, to: place + node.nodeSize });

/**
 * Maps ranges to their places in a changed document: from the first piece that still exists to the last one. Leaves out
 * ranges that are gone, also if something else is in their place.
 */
export function moved(ranges: readonly Range[], way: Mappable): Range[] {
  return ranges.flatMap(({ from, to }) => {
    let [start, end] = [from, to];
    while (start < end && way.mapResult(start, 1).deletedAfter) start++;
    while (start < end && way.mapResult(end, -1).deletedBefore) end--;
    const now = { from: way.map(start, 1), to: way.map(end, -1) };
    return start < end && now.from < now.to ? now : [];
  });
}

/** The ranges that some steps have added, in the document after the last of them. */
export function addedBy(maps: readonly StepMap[]): Range[] {
  let ranges: Range[] = [];
  for (const map of maps) {
    ranges = moved(ranges, map);
    map.forEach((_oldStart, _oldEnd, from, to) => {
      if (from === to || ranges.some((range) => range.from <= from && to <= range.to)) return;
      const last = ranges.at(-1);
      if (last?.to === from) last.to = to;
      else ranges.push({ from, to });
    });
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

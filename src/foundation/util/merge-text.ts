import { differences } from './sequence-diff.ts';

/**
 * Merges two versions of a text that were written at the same time, keeping what both people have written. `base` is
 * the text before. Without it, the parts that both versions share are taken as the base.
 */
export function mergeText(base: string | undefined, theirs: string, ours: string): string {
  if (ours === base || ours === theirs) return theirs;
  const letters = [...(base ?? shared(theirs, ours))];
  const changesTo = (text: string) => {
    const next = [...text];
    return differences(letters, next).map(({ oldStart, oldEnd, newStart, newEnd }) => ({
      start: oldStart,
      end: oldEnd,
      text: next.slice(newStart, newEnd).join(''),
    }));
  };
  let merged = '';
  let place = 0;
  for (const { start, end, text } of [...changesTo(theirs), ...changesTo(ours)].sort((a, b) => a.start - b.start)) {
    merged += letters.slice(place, start).join('') + text;
    place = Math.max(place, end);
  }
  return merged + letters.slice(place).join('');
}

function shared(a: string, b: string): string {
  const letters = [...a];
  let place = 0;
  let text = '';
  for (const { oldStart, oldEnd } of differences(letters, [...b])) {
    text += letters.slice(place, oldStart).join('');
    place = oldEnd;
  }
  return text + letters.slice(place).join('');
}

/** A part of a text, and what takes its place. */
export interface TextChange {
  from: number;
  to: number;
  text: string;
}

/** The part in which a text has changed; undefined if it is the same. */
export function textChange(old: string, next: string): TextChange | undefined {
  if (old === next) return undefined;
  let from = 0;
  while (from < old.length && old[from] === next[from]) from++;
  let to = old.length;
  let end = next.length;
  while (to > from && end > from && old[to - 1] === next[end - 1]) {
    to--;
    end--;
  }
  return { from, to, text: next.slice(from, end) };
}

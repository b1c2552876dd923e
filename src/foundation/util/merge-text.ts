import { findDifferences } from './sequence-diff.ts';
import { atOnce } from './slices.ts';

/** In letters. Of a longer word, only the end is repeated: a hostile text could be a single one. */
const MAX_WORD = 30;

/**
 * Merges two versions of a text that were written at the same time, keeping what both people have written. `base` is
 * the text before. Without it, the parts that both versions share are taken as the base. Where both have written in the same
 * place, ours comes first.
 */
export function mergeText(base: string | undefined, theirs: string, ours: string): string {
  return atOnce(mergeInSteps(base, theirs, ours));
}

/** Like `mergeText`, step by step. */
export function* mergeInSteps(base: string | undefined, theirs: string, ours: string): Generator<void, string> {
  if (ours === base || ours === theirs) return theirs;
  const letters = [...(base ?? (yield* shared(theirs, ours)))];
  const [other, own] = [yield* changesTo(letters, theirs), yield* changesTo(letters, ours)];
  // Text that both have put in the same place is there once, even if one of them has gone on writing.
  const added = own.filter((change) => !other.some((all) => beginsWith(all, change)));
  const changes = [...added, ...other.filter((change) => !added.some((all) => beginsWith(all, change)))];
  // Who goes on with a word isn't interrupted by what others write behind it.
  const goesOn = ({ from, text }: TextChange) => from > 0 && !/\s/.test(`${letters[from - 1]}${text[0] ?? ' '}`);
  changes.sort((a, b) => a.from - b.from || Number(goesOn(b)) - Number(goesOn(a)));
  let merged = '';
  let place = 0;
  for (const [i, { from, to, text }] of changes.entries()) {
    const last = changes[i - 1];
    merged += letters.slice(place, from).join('');
    // If both go on with the same word, each has it whole.
    if (last?.from === from && /\S$/.test(last.text) && /^\S/.test(text))
      merged += ` ${begunWord(letters, from, text)}`;
    merged += text;
    place = Math.max(place, to);
  }
  return merged + letters.slice(place).join('');
}

/**
 * The word before a place, if a text goes on with it. Scripts without capital letters have no such words: in some of
 * them, no spaces part the words.
 */
function begunWord(letters: readonly string[], place: number, text: string): string {
  const before = letters.slice(Math.max(0, place - MAX_WORD), place).join('');
  return /^[\p{Lu}\p{Ll}\p{M}\p{N}]/u.test(text) ? (/[\p{Lu}\p{Ll}\p{M}\p{N}]*$/u.exec(before)?.[0] ?? '') : '';
}

function* changesTo(letters: readonly string[], text: string): Generator<void, TextChange[]> {
  const next = [...text];
  return (yield* findDifferences(letters, next)).map(({ oldStart, oldEnd, newStart, newEnd }) => ({
    from: oldStart,
    to: oldEnd,
    text: next.slice(newStart, newEnd).join(''),
  }));
}

function* shared(a: string, b: string): Generator<void, string> {
  const letters = [...a];
  let place = 0;
  let text = '';
  for (const { oldStart, oldEnd } of yield* findDifferences(letters, [...b])) {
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

/** Whether a change has all that another one has, and perhaps more. */
const beginsWith = (all: TextChange, part: TextChange) =>
  all.from === part.from && all.to === part.to && all.text.startsWith(part.text) && !/^\s+$/.test(part.text);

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

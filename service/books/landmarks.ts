import { createHash } from 'node:crypto';
import type { Node } from 'prosemirror-model';
import { isBlock } from '../../src/books/document/block-kinds.ts';
import { buildFlows, type JsonNode } from '../../src/books/study/flow-builder.ts';

/** The signs of a place of a book and of those around it: so it is found again when the authors have changed the text. */
export type Landmarks = number[];

/** The places whose signs are kept, counted from the reader's own. */
const AROUND = [0, 1, -1, 2, -2, 3, -3];
/** A place that stands elsewhere now counts more than all that stood around it. */
const OWN = AROUND.length;
/** The first words of a paragraph are enough, and stay when the author corrects later ones. */
const FIRST_WORDS = 60;

/** What each place for a bookmark is known by, in their order: paragraphs of chapters and blocks of moves. */
export function signsOfText(document: Node): number[] {
  const signs: number[] = [];
  document.descendants((node, _, parent) => {
    const { name } = node.type;
    const isPlace = isBlock(name)
      ? (node.attrs['data-uuid'] ?? null) !== null
      : name === 'paragraph' && parent?.type.name === 'chapter';
    if (isPlace) signs.push(signOf(node.textContent, isBlock(name)));
    return !isBlock(name);
  });
  return signs;
}

/** What each page of the study mode is known by: the title and the moves of a block, or what else it begins with. */
export function signsOfPages(document: Node): number[] {
  return buildFlows(document.toJSON()).map((page) => {
    const content = page.getContent();
    const hasMoves = page.getUuid() !== null;
    return signOf((hasMoves ? content : content.slice(0, 1)).map(textOf).join(''), hasMoves);
  });
}

/**
 * A number, for there is one of each place in each text that a reader still has open; 0 for an empty place. Moves count
 * whole: all games of a file begin with the same tags.
 */
function signOf(text: string, hasMoves: boolean): number {
  const known = hasMoves ? text : text.slice(0, FIRST_WORDS);
  return known ? createHash('sha256').update(known).digest().readInt32LE() : 0;
}

const textOf = ({ text = '', content = [] }: JsonNode): string => text + content.map(textOf).join('');

/** Notes what stands at a place and around it. */
export const landmarksAt = (signs: readonly number[], index: number): Landmarks =>
  AROUND.map((distance) => signs[index + distance] ?? 0);

/** Whether a place is the noted one, which its author may have corrected, and not only near to it. */
export function isSamePlace(signs: readonly number[], index: number, [own, ...around]: Landmarks): boolean {
  const [present, ...presentAround] = landmarksAt(signs, index);
  return present === own || [0, 1].every((i) => presentAround[i] === around[i]);
}

/** Where most of the landmarks stand now, the nearest such place to the old one. */
export function findAgain(signs: readonly number[], index: number, landmarks: Landmarks): number {
  const likeness = (place: number) =>
    AROUND.reduce((sum, distance, i) => {
      const isThere = landmarks[i] && signs[place + distance] === landmarks[i];
      return isThere ? sum + (distance === 0 ? OWN : 1) : sum;
    }, 0);
  let best = { place: Math.min(index, Math.max(0, signs.length - 1)), likeness: 0 };
  for (const place of signs.keys()) {
    const found = { place, likeness: likeness(place) };
    const isNearer = Math.abs(place - index) < Math.abs(best.place - index);
    if (found.likeness > best.likeness || (found.likeness === best.likeness && isNearer)) best = found;
  }
  return best.place;
}

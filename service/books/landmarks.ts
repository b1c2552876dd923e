import { createHash } from 'node:crypto';
import type { Node } from 'prosemirror-model';
import { isBlock } from '../../src/books/document/block-kinds.ts';
import { buildFlows, type JsonNode } from '../../src/books/study/flow-builder.ts';

/** The signs of a place in a book and of those around it. They find it again after changes to the text. */
export type Landmarks = number[];

/** The places whose signs are kept, as distances from the reader's own. */
const AROUND = [0, 1, -1, 2, -2, 3, -3];
/** The weight of the reader's own place: more than all those around it together. */
const OWN = AROUND.length;
/** In characters. The first words of a paragraph are enough, and stay when the author corrects later ones. */
const FIRST_WORDS = 60;

/** The signs of all places that a bookmark can have, in order: paragraphs of chapters, and blocks of moves. */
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

/** The signs of all pages of the study mode: from a block's title and moves, otherwise from the page's beginning. */
export function signsOfPages(document: Node): number[] {
  return buildFlows(document.toJSON()).map((page) => {
    const content = page.getContent();
    const hasMoves = page.getUuid() !== null;
    return signOf((hasMoves ? content : content.slice(0, 1)).map(textOf).join(''), hasMoves);
  });
}

/**
 * A hash of a place's text, or 0 for an empty one. Numbers save memory, as each text that a reader has open needs one
 * for each place. Moves are hashed as a whole, because all games of a file begin with the same tags.
 */
function signOf(text: string, hasMoves: boolean): number {
  const known = hasMoves ? text : text.slice(0, FIRST_WORDS);
  return known ? createHash('sha256').update(known).digest().readInt32LE() : 0;
}

const textOf = ({ text = '', content = [] }: JsonNode): string => text + content.map(textOf).join('');

/** The signs at a place and around it. */
export const landmarksAt = (signs: readonly number[], index: number): Landmarks =>
  AROUND.map((distance) => signs[index + distance] ?? 0);

/** Whether a place is the noted one itself. If its text has changed, both neighbours must still be the same. */
export function isSamePlace(signs: readonly number[], index: number, [own, ...around]: Landmarks): boolean {
  const [present, ...presentAround] = landmarksAt(signs, index);
  return present === own || [0, 1].every((i) => presentAround[i] === around[i]);
}

/** The place where most of the landmarks stand now. Of several, the one nearest to `index`. */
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

import type { Node } from 'prosemirror-model';
import { isBlock } from '../../src/books/document/block-kinds.ts';
import { buildFlows, type JsonNode } from '../../src/books/study/flow-builder.ts';

/** What stands at a place of a book and around it: so it is found again when the authors have changed the text. */
export type Landmarks = string[];

/** The places whose signs are kept, counted from the reader's own. */
const AROUND = [0, 1, -1, 2, -2, 3, -3];
/** A place that stands elsewhere now counts more than all that stood around it. */
const OWN = AROUND.length;
/** Its first words are enough, and stay when the author corrects later ones, or when a file replaces the book. */
const SIGN_LENGTH = 60;

/** What each place for a bookmark is known by, in their order: paragraphs of chapters and blocks of moves. */
export function signsOfText(document: Node): string[] {
  const signs: string[] = [];
  document.descendants((node, _, parent) => {
    const { name } = node.type;
    const isPlace = isBlock(name)
      ? (node.attrs['data-uuid'] ?? null) !== null
      : name === 'paragraph' && parent?.type.name === 'chapter';
    if (isPlace) signs.push(short(node.textContent));
    return !isBlock(name);
  });
  return signs;
}

/** What each page of the study mode is known by: the title and the moves of a block, or what else it begins with. */
export function signsOfPages(document: Node): string[] {
  return buildFlows(document.toJSON()).map((page) => {
    const content = page.getContent();
    return short((page.getUuid() === null ? content.slice(0, 1) : content).map(textOf).join(''));
  });
}

const short = (sign: string) => sign.slice(0, SIGN_LENGTH);
const textOf = ({ text = '', content = [] }: JsonNode): string => text + content.map(textOf).join('');

/** Notes what stands at a place and around it. */
export const landmarksAt = (signs: readonly string[], index: number): Landmarks =>
  AROUND.map((distance) => signs[index + distance] ?? '');

/** Where most of the landmarks stand now, the nearest such place to the old one. */
export function findAgain(signs: readonly string[], index: number, landmarks: Landmarks): number {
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

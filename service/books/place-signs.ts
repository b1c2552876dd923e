import { createHash } from 'node:crypto';
import type { Node } from 'prosemirror-model';
import { isBlock } from '../../src/books/document/block-kinds.ts';
import { buildFlows, type JsonNode } from '../../src/books/study/flow-builder.ts';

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
 * A hash of a place's text, or 0 for an empty one. Moves are hashed as a whole, because all games of a file begin with
 * the same tags.
 */
function signOf(text: string, hasMoves: boolean): number {
  const known = hasMoves ? text : text.slice(0, FIRST_WORDS);
  return known ? createHash('sha256').update(known).digest().readInt32LE() : 0;
}

const textOf = ({ text = '', content = [] }: JsonNode): string => text + content.map(textOf).join('');

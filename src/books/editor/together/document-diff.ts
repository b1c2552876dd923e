import type { Node } from 'prosemirror-model';
import { ReplaceStep, type Step } from 'prosemirror-transform';
import { differences, type Hunk } from '../../../foundation/util/sequence-diff.ts';

/**
 * A piece of a document, for comparisons: a paragraph, a letter, or the beginning or end of a node that contains
 * others.
 */
interface Piece {
  key: string;
  size: number;
  node?: Node;
  /** The id of the problem or game around it. The moves of another one aren't an older version of these. */
  block?: string | undefined;
}

/** The JSON of nodes. Unchanged paragraphs stay the same objects, so each is converted only once. */
const keys = new WeakMap<Node, string>();

/**
 * The steps that turn one document into another. They change as little as possible, so edits elsewhere survive. Without
 * `byLetters`, they replace whole paragraphs.
 */
export function stepsBetween(from: Node, to: Node, byLetters = true): Step[] {
  const steps: Step[] = [];
  let changed = from;
  let waiting: Hunk | undefined;
  // From the end to the beginning, so that earlier positions stay valid.
  for (const hunk of changesOf(from, to, byLetters).reverse()) {
    const whole: Hunk = waiting ? { ...hunk, oldEnd: waiting.oldEnd, newEnd: waiting.newEnd } : hunk;
    const step = new ReplaceStep(whole.oldStart, whole.oldEnd, to.slice(whole.newStart, whole.newEnd));
    const { doc } = step.apply(changed);
    waiting = doc ? undefined : whole; // if the result would be invalid, joins this change with the next
    if (!doc) continue;
    changed = doc;
    steps.push(step);
  }
  return waiting || !changed.eq(to) ? [new ReplaceStep(0, from.content.size, to.slice(0, to.content.size))] : steps;
}

/**
 * Compares documents by paragraphs, and then, with `byLetters`, the changed ones by letters. Returns the positions of the
 * changes.
 */
function changesOf(from: Node, to: Node, byLetters = true): Hunk[] {
  if (from === to) return [];
  const old = paragraphs(from);
  const next = paragraphs(to);
  return compare(old, next, 0, 0).flatMap(({ pieces: [gone, come], places }) =>
    !byLetters
      ? places
      : compare(gone.flatMap(split), come.flatMap(split), places.oldStart, places.newStart).map((part) => part.places),
  );
}

function compare(old: Piece[], next: Piece[], oldPlace: number, newPlace: number) {
  const oldPlaces = placesOf(old, oldPlace);
  const newPlaces = placesOf(next, newPlace);
  const keysOf = (pieces: Piece[]) => pieces.map(({ key, block = '' }) => block + key);
  const hunks = differences(keysOf(old), keysOf(next));
  return hunks.map((hunk) => ({
    pieces: [old.slice(hunk.oldStart, hunk.oldEnd), next.slice(hunk.newStart, hunk.newEnd)] as const,
    places: {
      oldStart: oldPlaces[hunk.oldStart] as number,
      oldEnd: oldPlaces[hunk.oldEnd] as number,
      newStart: newPlaces[hunk.newStart] as number,
      newEnd: newPlaces[hunk.newEnd] as number,
    },
  }));
}

function placesOf(pieces: Piece[], start: number): number[] {
  const places = [start];
  for (const { size } of pieces) places.push((places.at(-1) as number) + size);
  return places;
}

function paragraphs(parent: Node): Piece[] {
  return parent.children.flatMap((node) =>
    node.isTextblock || node.isLeaf ? pieceOf(node) : around(node, paragraphs),
  );
}

/** The letters of a paragraph. They are in the same problem or game as the paragraph itself. */
const split = (piece: Piece): Piece[] => letters(piece).map((letter) => ({ ...letter, block: piece.block }));

function letters({ node, ...piece }: Piece): Piece[] {
  if (!node || (node.isLeaf && !node.isText)) return [piece];
  if (!node.isText) return around(node, (parent) => parent.children.flatMap((child) => letters(pieceOf(child))));
  const marks = node.marks.length > 0 ? JSON.stringify(node.marks) : '';
  return (node.text ?? '').split('').map((letter) => ({ key: letter + marks, size: 1 }));
}

const pieceOf = (node: Node): Piece => ({ key: keyOf(node), size: node.nodeSize, node });

function around(node: Node, content: (node: Node) => Piece[]): Piece[] {
  const { type, attrs, marks } = node;
  const opening = { key: `<${type.name} ${JSON.stringify([attrs, marks])}`, size: 1 };
  const pieces = [opening, ...content(node), { key: `>${type.name}`, size: 1 }];
  const block = attrs['data-uuid'];
  return block ? pieces.map((piece) => ({ ...piece, block })) : pieces;
}

function keyOf(node: Node): string {
  const key = keys.get(node) ?? JSON.stringify(node);
  keys.set(node, key);
  return key;
}

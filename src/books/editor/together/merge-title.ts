import { Fragment, type Node } from 'prosemirror-model';
import type { Transaction } from 'prosemirror-state';
import { mergeText, textChange } from '../../../foundation/util/merge-text.ts';

/** The first of the characters that Unicode leaves to programs. Here, each stands for a picture or a list of moves. */
const FIRST_OBJECT = 0xe000;

/**
 * Merges two versions of a game's title, and writes the result into the title at a place. `base` is the title before both
 * sides' changes.
 */
export function mergeTitle(tr: Transaction, place: number, base: Node | undefined, theirs: Node, ours: Node): void {
  const objects: Node[] = [];
  const letterOf = (node: Node) => {
    const known = objects.findIndex((object) => object.eq(node));
    return String.fromCharCode(FIRST_OBJECT + (known < 0 ? objects.push(node) - 1 : known));
  };
  const write = ({ children }: Node) => children.map((node) => node.text ?? letterOf(node)).join('');
  const read = (text: string) =>
    Fragment.from(
      [...text].map((letter) => objects[letter.charCodeAt(0) - FIRST_OBJECT] ?? ours.type.schema.text(letter)),
    );
  const now = write(tr.doc.nodeAt(place) ?? theirs);
  const change = textChange(now, mergeText(base && write(base), write(theirs), write(ours)));
  const placeOf = (index: number) => place + 1 + read(now.slice(0, index)).size;
  if (change) tr.replaceWith(placeOf(change.from), placeOf(change.to), read(change.text));
}

import { GapCursor } from 'prosemirror-gapcursor';
import { keymap } from 'prosemirror-keymap';
import type { Node, NodeType, ResolvedPos } from 'prosemirror-model';
import { type Command, Selection } from 'prosemirror-state';
import type { Mappable } from 'prosemirror-transform';

/**
 * A cursor between two blocks: the next letter begins a paragraph there. Unlike the library's own, it may also be between
 * two paragraphs.
 */
export class CursorBetween extends GapCursor {
  override map(doc: Node, way: Mappable): Selection {
    return cursorBetween(doc, way.map(this.head));
  }
}

/** A cursor at the nearest place where a paragraph can begin. */
export function cursorBetween(doc: Node, near: number): Selection {
  const place = placeFor(doc.type.schema.node('paragraph').type, doc.resolve(near));
  return place === undefined ? Selection.near(doc.resolve(near)) : new CursorBetween(doc.resolve(place));
}

/** The nearest place where a block is allowed, if possible after `$start`. */
export function placeFor(block: NodeType, $start: ResolvedPos): number | undefined {
  for (const $near of [$start, Selection.near($start).$from]) {
    for (let depth = $near.depth; depth >= 0; depth--) {
      const index = $near.indexAfter(depth);
      if (!$near.node(depth).canReplaceWith(index, index, block)) continue;
      return depth === $near.depth ? $near.pos : $near.after(depth + 1);
    }
  }
  return undefined;
}

const leave =
  (direction: number): Command =>
  ({ selection, tr }, dispatch) => {
    if (!(selection instanceof CursorBetween)) return false;
    dispatch?.(tr.setSelection(Selection.near(selection.$head, direction)).scrollIntoView());
    return true;
  };

/**
 * Makes Backspace and Delete first leave a cursor between two blocks, as if it were in an empty line. The library would
 * select the whole paragraph beside it, and delete that at the next press.
 */
export const cursorBetweenKeys = keymap({ Backspace: leave(-1), Delete: leave(1) });

import type { Node } from 'prosemirror-model';
import { Selection } from 'prosemirror-state';
import type { Mappable } from 'prosemirror-transform';

/** Everything between two places, of which one may be behind a game that ends the book. A text selection can't go there. */
export class RangeSelection extends Selection {
  override map(doc: Node, mapping: Mappable): Selection {
    const $anchor = doc.resolve(mapping.map(this.anchor));
    const $head = doc.resolve(mapping.map(this.head));
    return $anchor.pos === $head.pos ? Selection.near($head) : new RangeSelection($anchor, $head);
  }

  override eq(other: Selection): boolean {
    return other instanceof RangeSelection && other.anchor === this.anchor && other.head === this.head;
  }

  override toJSON() {
    return { type: 'text', anchor: this.anchor, head: this.head };
  }
}

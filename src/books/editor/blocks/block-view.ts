/*
 * Keeps the page's element of a block in step with its node in the document. The element is drawn
 * once from the schema, and later changes of settings are written to its attributes. If an update
 * is refused, ProseMirror draws the block anew.
 */
import { type DOMOutputSpec, DOMSerializer, type Node } from 'prosemirror-model';
import type { NodeView } from 'prosemirror-view';
import { writtenAttributes } from '../../document/safe-attributes.ts';
import type { BookMoveList } from '../../moves/book-move-list.ts';

/**
 * Draws a problem, game or variation. When its settings change, it keeps its element: with a new one, the moves would
 * lose the board.
 */
export class BlockView implements NodeView {
  readonly dom: HTMLElement;
  /**
   * The same element as the outer one, so ProseMirror puts the title and moves directly into it.
   */
  readonly contentDOM: HTMLElement;
  private _node: Node;

  constructor(node: Node) {
    this._node = node;
    const drawn = DOMSerializer.renderSpec(document, node.type.spec.toDOM?.(node) as DOMOutputSpec);
    this.dom = this.contentDOM = drawn.dom as HTMLElement;
  }

  update(node: Node): boolean {
    const { type, attrs } = this._node;
    // A block without an id may receive one and keep its element. With "a" before and "b" now, it
    // is another block.
    const isSame = attrs['data-uuid'] === null || attrs['data-uuid'] === node.attrs['data-uuid'];
    if (node.type !== type || !isSame) return false;
    if (node.sameMarkup(this._node)) return true;
    this._node = node;
    const written = writtenAttributes(node.attrs);
    for (const name of Object.keys(attrs)) {
      if (written[name] === undefined) this.dom.removeAttribute(name);
      else this.dom.setAttribute(name, written[name]);
    }
    // Comes after the attributes are written, so the list finds the new ones on the element.
    this.dom.querySelector<BookMoveList>('.movelistblock > book-move-list')?.followBlock();
    return true;
  }
}

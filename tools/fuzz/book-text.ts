/*
 * Turns an editor state into readable text in which the selection can be seen. It walks the node
 * tree with ProseMirror positions and asks at each boundary whether the selection starts or ends
 * there, so a cursor gives a single "|". Each page gets a line of its own.
 */
import type { Node } from 'prosemirror-model';
import type { EditorState } from 'prosemirror-state';

/** Writes the nodes of a book, with a "|" at the start and at the end of the selection. */
export function bookText({ doc, selection }: EditorState): string {
  const edge = (place: number) => (place === selection.from || place === selection.to ? '|' : '');
  const write = (node: Node, place: number): string => {
    // The edge before the first letter is left to the caller, which has already written it. With
    // "ab" at place 3 and a cursor at 4, this gives "a|b".
    if (node.isText)
      return `"${[...(node.text ?? '')].map((letter, i) => (i ? edge(place + i) : '') + letter).join('')}"`;
    const parts = node.children.map((child, i) => {
      const at = place + 1 + node.children.slice(0, i).reduce((sum, { nodeSize }) => sum + nodeSize, 0);
      return edge(at) + write(child, at);
    });
    // This is the position just before the node's closing token, which a leaf doesn't have. In an
    // empty paragraph it is the only place inside.
    const content = parts.join(', ') + (node.isLeaf ? '' : edge(place + node.nodeSize - 1));
    return node.type.name + (content && `(${content})`);
  };
  const { content } = doc.child(0);
  let place = 1;
  const pages = content.content.map((page) => {
    const text = edge(place) + write(page, place);
    place += page.nodeSize;
    return text;
  });
  return [edge(0), ...pages, edge(doc.content.size)].filter(Boolean).join('\n  ');
}

/**
 * A node's parent element, for walks up the page. A form's input hides the form's member of the same name, and names
 * can come from outside: past an input named "parentElement" a plain walk would go round for ever.
 */
export function parentOf(node: Node): HTMLElement | null {
  return Reflect.get(Node.prototype, 'parentElement', node);
}

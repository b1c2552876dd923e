/**
 * A node's parent element. Use it to walk up the page. In a form, an input named "parentElement" hides the form's own
 * member, and the names of inputs can come from outside: a plain loop might never end.
 */
export function parentOf(node: Node): HTMLElement | null {
  return Reflect.get(Node.prototype, 'parentElement', node);
}

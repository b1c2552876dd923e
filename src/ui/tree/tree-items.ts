// The ways between the parts of a drawn item: its expander, the labels of its row, and the list below them.

/** The item whose row holds an element. */
export function itemOf(element: Element): HTMLElement {
  return element.closest('[role="treeitem"]') as HTMLElement;
}

/** The labels of an item's row: one, or those of a chain. */
export function labelsOf(item: Element): HTMLElement[] {
  return [...item.querySelectorAll<HTMLElement>(':scope > .ov-tree-label')];
}

/** Whether a label begins its row. */
export function isHead(label: Element): boolean {
  return !label.previousElementSibling?.matches('.ov-tree-label');
}

/** The element inside a label that holds its text. */
export function textOf(label: Element): HTMLElement {
  return label.firstElementChild as HTMLElement;
}

/** Only branches have one. */
export function expanderOf(item: Element): HTMLInputElement | null {
  return item.querySelector(':scope > .ov-tree-expander-checkbox');
}

/** Leaves have none, nor have branches that wait for their first opening. */
export function listOf(item: Element): HTMLElement | null {
  return item.querySelector(':scope > ul');
}

// Functions that lead from one part of a drawn item to another: its expander, the labels of its row, the list below.

/** The item whose row holds an element. */
export function itemOf(element: Element): HTMLElement {
  return element.closest('[role="treeitem"]') as HTMLElement;
}

/** The labels of an item's row: one, or several for a chain. */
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

/** The checkbox that opens an item; null for a leaf. */
export function expanderOf(item: Element): HTMLInputElement | null {
  return item.querySelector(':scope > .ov-tree-expander-checkbox');
}

/** The list below an item; null for a leaf, and for a branch that waits for its first opening. */
export function listOf(item: Element): HTMLElement | null {
  return item.querySelector(':scope > ul');
}

/** Lets the Tab key stop at the buttons in an element, or pass over them. */
export function setButtonStops(element: Element, tabIndex: 0 | -1): void {
  for (const button of element.querySelectorAll('button')) button.tabIndex = tabIndex;
}

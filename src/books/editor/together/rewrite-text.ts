import type { Transaction } from 'prosemirror-state';
import { textChange } from '../../../foundation/util/merge-text.ts';
import { differences } from '../../../foundation/util/sequence-diff.ts';

/**
 * Replaces the text of the node at a place. Writes only the words that differ, so that others' changes to the rest
 * survive.
 */
export function rewriteText(tr: Transaction, place: number, next: string): void {
  const node = tr.doc.nodeAt(place);
  if (!node || node.textContent === next) return;
  const [old, words] = [node.textContent, next].map((text) => text.split(/(?<=\s)/)) as [string[], string[]];
  const startOf = (list: string[], count: number) => list.slice(0, count).join('').length;
  for (const { oldStart, oldEnd, newStart, newEnd } of differences(old, words).reverse()) {
    const change = textChange(old.slice(oldStart, oldEnd).join(''), words.slice(newStart, newEnd).join(''));
    if (!change) continue;
    const start = place + 1 + startOf(old, oldStart);
    tr.replaceWith(start + change.from, start + change.to, change.text ? node.type.schema.text(change.text) : []);
  }
}

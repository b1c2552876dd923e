import { differences } from '../util/sequence-diff.ts';

/**
 * Changes the text of a field only where it differs, so that the cursor stays in its place. Text that is new at the cursor
 * goes behind it.
 */
export function rewriteField(field: HTMLTextAreaElement, next: string): void {
  const hunks = differences(field.value.split(''), next.split(''));
  for (const { oldStart, oldEnd, newStart, newEnd } of hunks.reverse()) {
    const length = newEnd - newStart;
    // In one step, browsers would select the new text if the cursor was in the old one. The next letter would replace it.
    field.setRangeText(next.slice(newStart, newEnd), oldStart, oldStart, 'preserve');
    field.setRangeText('', oldStart + length, oldEnd + length, 'preserve');
  }
}

import { isHistoryTransaction } from 'prosemirror-history';
import type { Node } from 'prosemirror-model';
import type { EditorState, Transaction } from 'prosemirror-state';
import { ReplaceStep } from 'prosemirror-transform';
import { EXERCISES } from '../../document/block-kinds.ts';
import { movesIn } from '../together/find-games.ts';

/** The metadata of transactions that may delete a whole block. */
const DELETES_BLOCK = 'delete-move-list';

/** The problem or game whose moves a change by the user would delete. The whole block has to be deleted instead. */
export function findEmptiedBlock(transaction: Transaction): Node | undefined {
  const [step] = transaction.steps;
  const isDeletion = transaction.steps.length === 1 && step instanceof ReplaceStep;
  const isAllowed = transaction.getMeta(DELETES_BLOCK)?.allowDelete;
  // An undo may restore a list that had no moves before.
  if (!isDeletion || isAllowed || isHistoryTransaction(transaction)) return undefined;
  const { before, doc, mapping } = transaction;
  let emptied: Node | undefined;
  before.nodesBetween(step.from, step.to, (block, place) => {
    if (!EXERCISES.includes(block.type.name)) return !emptied;
    const { pos, deletedAfter } = mapping.mapResult(place);
    const now = deletedAfter ? null : doc.nodeAt(pos);
    if (now?.type === block.type && movesOf(block) && !movesOf(now)) emptied = block;
    return false;
  });
  return emptied;
}

const movesOf = (block: Node) => movesIn({ node: block, place: 0 })?.node.textContent;

/** Deletes a block, wherever it is now. Undefined if the block is gone or has changed. */
export function deleteBlock({ doc, tr }: EditorState, block: Node): Transaction | undefined {
  let deletion: Transaction | undefined;
  doc.descendants((node, place) => {
    if (node === block) deletion = tr.delete(place, place + node.nodeSize);
    return !deletion;
  });
  return deletion?.setMeta(DELETES_BLOCK, { allowDelete: true });
}

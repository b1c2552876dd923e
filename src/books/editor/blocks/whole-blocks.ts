import { isHistoryTransaction } from 'prosemirror-history';
import type { Node } from 'prosemirror-model';
import { NodeSelection, Plugin, Selection, TextSelection, type Transaction } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { EXERCISES, isBlock } from '../../document/block-kinds.ts';
import { forgetKey, keepCursor } from '../together/prosemirror-internals.ts';
import { NEW_BOOK } from '../together/replace-book.ts';

/** The editor's library takes over what the browser changes after at most 50 ms. */
const TAKEN_OVER_MS = 100;

const isDrop = (change: Transaction) => change.getMeta('uiEvent') === 'drop';

/** Asks the key map to handle a key. */
export const pressKey = (view: EditorView, key: string) =>
  Boolean(view.someProp('handleKeyDown', (handle) => handle(view, new KeyboardEvent('keydown', { key }))));

/** What a browser is changing by itself, until its editor has taken that over. */
const inputs = new WeakMap<EditorView, InputEvent>();

export const browserInput = new Plugin({
  props: {
    handleDOMEvents: {
      beforeinput(view, event) {
        forgetKey(view);
        inputs.set(view, event);
        setTimeout(() => inputs.get(view) === event && inputs.delete(view), TAKEN_OVER_MS);
      },
    },
  },
});

/**
 * Judges each change that the user makes, by a key, a phone's keyboard, cut, paste or drop. Returns the change if all
 * pages and blocks stay whole. Otherwise returns what the user has probably meant, or undefined to change nothing.
 */
export function keepWhole(view: EditorView, change: Transaction): Transaction | undefined {
  const { selection, tr } = view.state;
  const { $from, from, to, empty } = selection;
  // An undo may restore a block that was incomplete before.
  if (isHistoryTransaction(change) || change.getMeta(NEW_BOOK)) return change;
  const { inputType = '', data = null } = inputs.get(view) ?? {};
  const [, direction] = /^delete.*(Backward|Forward)$/.exec(inputType) ?? [];
  const edge = direction === 'Forward' ? $from.parent.content.size : 0;
  // The library can't read some deletions of a selection, and then only moves the cursor.
  const isPlain = empty && ($from.parentOffset !== edge || !change.docChanged);
  const isEnter = inputType === 'insertParagraph' && change.docChanged;
  if (isEnter || (direction && !isPlain)) {
    // Most phones' keyboards don't say which key it was, so the browser has split, joined or deleted something in its own
    // way.
    inputs.delete(view);
    pressKey(view, isEnter ? 'Enter' : direction === 'Forward' ? 'Delete' : 'Backspace');
    keepCursor(view);
    return undefined;
  }
  if (!change.docChanged) return withoutTitle(change, selection);
  inputs.delete(view);
  if (losesToCode(change, selection)) return undefined;
  if (!takesApart(change, selection)) return change;
  // A command may also join or lift what is selected. Only a browser can delete it without beginning at its start.
  const isDeleted = Boolean(inputType) || isCut(change, from);
  if (empty || isDrop(change) || !isDeleted) return undefined;
  if (selection instanceof NodeSelection) {
    let depth = $from.depth;
    while (depth > 0 && !isBlock($from.node(depth).type.name)) depth--;
    if (depth === 0) return undefined;
    // A problem or game without its moves is useless.
    return EXERCISES.includes($from.node(depth).type.name)
      ? tr.delete($from.before(depth), $from.after(depth))
      : change;
  }
  clearTexts(tr, from, to);
  tr.setSelection(Selection.near(tr.doc.resolve(from), -1));
  if (inputType === 'insertText' && data) tr.insertText(data);
  return tr.scrollIntoView();
}

/**
 * In place of a title, selects the title's text, or the block around it if that text is selected already. The library's
 * Escape would select the title itself, which can't be replaced or pasted.
 */
function withoutTitle(change: Transaction, { from, to }: Selection): Transaction {
  const { selection, doc } = change;
  if (!(selection instanceof NodeSelection) || !selection.node.type.spec.placeholder) return change;
  const [start, end] = [selection.from + 1, selection.to - 1];
  const isText = from === start && to === end;
  return change.setSelection(
    isText ? NodeSelection.create(doc, selection.$from.before()) : TextSelection.create(doc, start, end),
  );
}

/** Whether a change deletes what is behind a place. */
const isCut = ({ mapping }: Transaction, place: number) => mapping.mapResult(place, 1).deletedAfter;

/** The part of the old document that a change replaces. */
function changedPart({ before, doc }: Transaction): [from: number, to: number] | undefined {
  const start = before.content.findDiffStart(doc.content);
  const end = before.content.findDiffEnd(doc.content);
  return start === null || !end ? undefined : [Math.min(start, end.a), Math.max(start, end.a)];
}

/** Whether moves or pictures would get lost because their line becomes code, which can hold only text. */
function losesToCode(change: Transaction, selection: Selection): boolean {
  const { before, doc, mapping } = change;
  const { from, to } = selection;
  const isDeletion = !(selection instanceof NodeSelection) && mapping.map(from, -1) === mapping.map(to, 1);
  let isLost = false;
  before.nodesBetween(...(changedPart(change) ?? [0, 0]), ({ type }, place) => {
    const isObject = ['image', 'move_list'].includes(type.name);
    const isSelected = from <= place && place < to;
    if (isObject && isCut(change, place) && !(isDeletion && isSelected)) {
      isLost ||= Boolean(doc.resolve(mapping.map(place)).parent.type.spec.code);
    }
    return !isObject;
  });
  return isLost;
}

/**
 * Whether a page or block is only partly left, or has become something else. It may be deleted if it was selected, or
 * moved by a drop.
 */
export function takesApart(change: Transaction, { from, to }: Selection): boolean {
  const { before, doc, mapping } = change;
  const part = changedPart(change);
  if (!part) return false;
  /** What has become of a node. */
  const find = (node: Node, place: number) => {
    const first = mapping.mapResult(place, 1);
    const last = mapping.mapResult(place + node.nodeSize, -1);
    const isDeleted = first.deletedAfter && last.deletedBefore && mapping.mapResult(place + 1, 1).deletedAfter;
    // New settings replace the start and the end of a node, and keep what is between.
    const isRenewed = first.deletedAfter && last.deletedBefore && !isDeleted;
    const now = isRenewed || !first.deletedAfter ? doc.nodeAt(first.pos) : null;
    const size = last.pos - first.pos;
    return {
      isDeleted,
      isWhole: now?.type === node.type && now.nodeSize === size && (isRenewed || !last.deletedBefore),
      isSplit: now !== null && now.nodeSize < size,
      isSameKind: now?.type === node.type,
      endsInChapter: doc.resolve(last.pos).nodeBefore?.type.name === 'chapter',
    };
  };
  const isPageWhole = (page: Node, place: number) => {
    const { isSameKind, isSplit, endsInChapter } = find(page, place);
    if (isSameKind) return !isSplit || endsInChapter;
    // A chapter without its title may continue the chapter before.
    return page.type.name === 'chapter' && endsInChapter && find(page.child(0), place + 1).isDeleted;
  };
  const isBlockWhole = (block: Node, place: number) => {
    let isWhole = find(block, place).isWhole;
    block.descendants((part, offset, parent) => {
      const isMoves = parent?.type.name === 'move_list_block';
      if (part.isBlock || isMoves) isWhole &&= find(part, place + 1 + offset).isWhole;
      return !isMoves;
    });
    return isWhole;
  };
  let isWhole = true;
  before.nodesBetween(...part, (node, place) => {
    const isPage = node.type.spec.group === 'page';
    if (!isWhole || !(isPage || isBlock(node.type.name))) return isWhole;
    const { isDeleted } = find(node, place);
    if (isDeleted) isWhole = isDrop(change) || (from <= place && to >= place + node.nodeSize);
    else isWhole = isPage ? isPageWhole(node, place) : isBlockWhole(node, place);
    return isPage && !isDeleted;
  });
  return !isWhole;
}

/** Deletes the texts in a range. Pages and blocks that are only partly in it stay, with their titles and moves. */
function clearTexts(tr: Transaction, from: number, to: number): void {
  const ranges: [from: number, to: number][] = [];
  tr.doc.nodesBetween(from, to, (node, place, parent) => {
    const end = place + node.nodeSize;
    const { name } = node.type;
    if (name === 'move_list_block' && isBlock(parent?.type.name ?? '')) return false;
    if (from <= place && end <= to && !name.endsWith('_title')) ranges.push([place, end]);
    else if (node.isTextblock) ranges.push([Math.max(from, place + 1), Math.min(to, end - 1)]);
    else return true;
    return false;
  });
  for (const [start, end] of ranges.reverse()) tr.delete(start, end);
}

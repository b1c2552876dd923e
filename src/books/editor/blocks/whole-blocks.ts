import { isHistoryTransaction } from 'prosemirror-history';
import type { Node, ResolvedPos } from 'prosemirror-model';
import { EditorState, NodeSelection, Selection, TextSelection, type Transaction } from 'prosemirror-state';
import { ReplaceAroundStep, type Step, type Transform } from 'prosemirror-transform';
import type { EditorView } from 'prosemirror-view';
import { EXERCISES, isBlock } from '../../document/block-kinds.ts';
import { goBehind } from '../insert/go-to.ts';
import { NEW_BOOK } from '../together/replace-book.ts';
import { pressedOnPhone } from './browser-input.ts';
import { RangeSelection } from './range-selection.ts';

/** What is in a part of a document. */
interface Part {
  /**
   * The walls of pages and blocks that begin or end there, with the titles and moves that belong to them. A title page
   * belongs to its book.
   */
  walls: string;
  /** The pages and blocks that are completely there. */
  whole: { place: number; end: number }[];
  /** How many pictures and lists of moves are in its lines. */
  objects: number;
}

const belongsToWall = ({ type }: Node, parent: Node) =>
  type.spec.placeholder || type.name === 'title_page' || isBlock(parent.type.name) || parent.type.spec.atom;

function readPart(doc: Node, from: number, to: number): Part {
  const part: Part = { walls: '', whole: [], objects: 0 };
  const read = (parent: Node, start: number) =>
    parent.forEach((node, offset) => {
      const { name, spec } = node.type;
      const [place, end] = [start + offset, start + offset + node.nodeSize];
      if (end <= from || place >= to) return;
      const isWall = spec.isolating || spec.atom;
      if (place < from || end > to) {
        if (place >= from && (isWall || spec.placeholder)) part.walls += `<${name}>`;
        read(node, place + 1);
        // The title of a page may give text to the paragraph behind it, and take text from there.
        if (end <= to && isWall) part.walls += `</${name}>`;
      } else if (belongsToWall(node, parent)) part.walls += `<${name}/>${spec.atom ? node.textContent : ''}`;
      else if (node.isInline) part.objects += Number(!node.isText);
      else if (spec.isolating) part.whole.push({ place, end });
      else read(node, place + 1);
    });
  read(doc, 0);
  return part;
}

/** Whether steps turn a line into another kind. Code can't hold pictures and moves, so the library deletes them first. */
const isConversion = (steps: readonly Step[]) =>
  steps.length > 1 && steps.some((step) => step instanceof ReplaceAroundStep);

/** A wall of which only one side is there. */
const CUT = /<\/?\w+>/;

/**
 * Whether all pages and blocks stay whole in a change. It can do everything inside their walls, but can't move these, nor
 * remove only one side. It can delete pages and blocks if they are selected.
 */
function isWhole({ steps, docs, doc, mapping }: Transform, { from, to }: Selection): boolean {
  return mapping.maps.every((map, i) => {
    const then = mapping.slice(0, i).invert();
    let isSound = true;
    map.forEach((oldStart, oldEnd, newStart, newEnd) => {
      const before = readPart(docs[i] as Node, oldStart, oldEnd);
      const after = readPart(docs[i + 1] ?? doc, newStart, newEnd);
      const isSelected = before.whole.every(({ place, end }) => from <= then.map(place, 1) && then.map(end, -1) <= to);
      const losesObjects = before.objects > after.objects && (isConversion(steps) || (from === to && steps.length > 1));
      // To delete a selection, the library may replace the beginning or end of a page or block, too. What others add there
      // would go. If they write beside it, an undo wouldn't bring back its title.
      const reachesFar = from < to && CUT.test(before.walls);
      isSound &&= after.walls === before.walls && !reachesFar && isSelected && !losesObjects;
    });
    return isSound;
  });
}

/** The depth of the block whose moves are at a place. A diagram is a block of its own. */
export const blockDepth = ($moves: ResolvedPos) => $moves.depth - Number(isBlock($moves.node(-1).type.name));

/** The metadata of changes that keep everything whole, though they may do what isn't allowed otherwise. */
export const JUDGED = 'judged';

/** A transaction from the same state as another one has reached, to try something in. */
const trial = ({ doc, selection }: Transaction) => EditorState.create({ doc, selection }).tr;

/** Repeats the changes of a trial, and takes over its selection. */
function repeat(tr: Transaction, { steps, selection }: Transaction): Transaction {
  for (const step of steps) tr.step(step);
  return tr.setSelection(Selection.fromJSON(tr.doc, selection.toJSON())).setMeta(JUDGED, true);
}

/** If the book or its title page is selected, selects what is in it, because the title page itself has to stay. */
function withoutTitlePage(tr: Transaction): Selection {
  const { from, to } = tr.selection;
  const isBook = from === 0 && to === tr.doc.content.size;
  if (!isBook && tr.doc.nodeAt(from)?.type.name !== 'title_page') return tr.selection;
  const { $from } = Selection.near(tr.doc.resolve(from), 1);
  return tr.setSelection(new RangeSelection($from, tr.doc.resolve(isBook ? to - 2 : to - 1))).selection;
}

/**
 * If the selection begins with the title of a problem, game or variation and goes on behind its moves, also selects the
 * frame around these.
 */
function withTitledBlock(tr: Transaction): Selection {
  const { $from, $to } = tr.selection;
  const isAtTitle = $from.depth > 0 && $from.parentOffset === 0 && isBlock($from.node(-1).type.name);
  if (!isAtTitle || $to.pos < $from.after(-1)) return tr.selection;
  return tr.setSelection(new RangeSelection(tr.doc.resolve($from.before(-1)), $to)).selection;
}

/**
 * Deletes the selection. Of pages and blocks that are only partly selected, deletes the text. The first line stays for text
 * that is typed: otherwise, Chrome on Android would put it elsewhere.
 */
export function deleteSelected(tr: Transaction, isForText = false): Transaction {
  const inside = withoutTitlePage(tr);
  const selection = isForText ? inside : withTitledBlock(tr);
  const hasTitledBlock = selection !== inside;
  const { $from, from, to, empty } = selection;
  const plain = trial(tr);
  if (isForText) plain.delete(from, to).setSelection(Selection.near(plain.doc.resolve(from)));
  else plain.deleteSelection();
  if (empty) return tr;
  // The library would put an empty picture in place of one that fills a line of its own. With a whole block, it would also
  // remove the line behind it, and the cursor would go to the next chapter.
  if (!hasTitledBlock && !$from.parent.isAtom && isWhole(plain, selection)) return repeat(tr, plain);
  tr.setMeta(JUDGED, true);
  if (selection instanceof NodeSelection) {
    if (!$from.parent.isAtom) return tr;
    // Without its moves, a diagram, problem or game is useless. Only a variation may stay.
    const { name } = $from.node(-1).type;
    if (isBlock(name) && !EXERCISES.includes(name))
      return repeat(tr, plain).setSelection(NodeSelection.create(tr.doc, from)); // its board is ready for new moves
    const depth = blockDepth($from);
    return tr.delete($from.before(depth), $from.after(depth));
  }
  const ranges: [from: number, to: number][] = [];
  tr.doc.nodesBetween(from, to, (node, place, parent) => {
    const end = place + node.nodeSize;
    const isPart = node.type.spec.placeholder || isBlock(parent?.type.name ?? '');
    if (from <= place && end <= to && !isPart) ranges.push([place, end]);
    else if (node.isTextblock && !node.isAtom) ranges.push([Math.max(from, place + 1), Math.min(to, end - 1)]);
    else return !node.isAtom;
    return false;
  });
  for (const [start, end] of ranges.reverse()) tr.delete(start, end);
  return tr.setSelection(Selection.near(tr.doc.resolve(from), hasTitledBlock ? 1 : -1));
}

/**
 * Judges each change that the user makes, by a key, a phone's keyboard, cut, paste or drop. Returns the change if all
 * pages and blocks stay whole. Otherwise only deletes what is selected, or returns undefined to change nothing.
 */
export function keepWhole(view: EditorView, change: Transaction): Transaction | undefined {
  const { selection } = view.state;
  const kept = judge(view, change);
  return kept && withoutParts(stayOnPage(kept, selection), selection);
}

/**
 * Keeps the cursor on its page when the last block there is deleted. The library would put it into the title of the next
 * chapter.
 */
function stayOnPage(change: Transaction, { from, to, empty }: Selection): Transaction {
  const { doc, mapping, selection } = change;
  if (empty || !change.docChanged || isHistoryTransaction(change)) return change;
  const [start, end] = [mapping.map(from, -1), mapping.map(to)];
  const isOnPage = (place: number) => doc.resolve(start).sharedDepth(place) > 1;
  const isDeletion = doc.textBetween(start, end, '', ' ') === '';
  if (isDeletion && isOnPage(end) && !isOnPage(selection.from)) goBehind(change, end);
  return change;
}

/** Does the work of `keepWhole`, except for what is selected afterwards. */
function judge(view: EditorView, change: Transaction): Transaction | undefined {
  const { state } = view;
  const { selection } = state;
  // An undo may restore a block that was incomplete before.
  if (isHistoryTransaction(change) || change.getMeta(NEW_BOOK) || change.getMeta(JUDGED)) return change;
  if (pressedOnPhone(view, change)) return undefined;
  if (!change.docChanged || isWhole(change, selection)) return change;
  // A command may also join, lift or convert what is selected.
  const [from, to] = [change.mapping.map(selection.from, -1), change.mapping.map(selection.to, 1)];
  const isDeletion = !isConversion(change.steps) && change.doc.textBetween(from, to, '', ' ') === '';
  return isDeletion && !selection.empty
    ? deleteSelected(state.tr).setMeta('uiEvent', change.getMeta('uiEvent')).scrollIntoView()
    : undefined;
}

/**
 * In place of a part of a block, selects the block. In place of a title, selects its text first: the library's Escape would
 * select the title itself, which can't be replaced or pasted. Text is only selected up to the moves of a block.
 */
function withoutParts(change: Transaction, { from, to }: Selection): Transaction {
  const { selection, doc } = change;
  const { $anchor, $head, $from } = selection;
  if (selection instanceof TextSelection && ($anchor.parent.isAtom || $head.parent.isAtom)) {
    const outside = ($place: ResolvedPos) => ($place.parent.isAtom ? doc.resolve($place.before()) : $place);
    return change.setSelection(TextSelection.between(outside($anchor), outside($head)));
  }
  if (!(selection instanceof NodeSelection)) return change;
  const [start, end] = [selection.from + 1, selection.to - 1];
  const isTitle = selection.node.type.spec.placeholder;
  if (isTitle && !(from === start && to === end)) return change.setSelection(TextSelection.create(doc, start, end));
  const isPart = isTitle || isBlock($from.parent.type.name) || (selection.node.isLeaf && $from.parent.isAtom);
  return isPart ? change.setSelection(NodeSelection.create(doc, $from.before())) : change;
}

import type { Node } from 'prosemirror-model';
import { type EditorState, TextSelection } from 'prosemirror-state';
import { EXERCISES, isBlock } from '../../src/books/document/block-kinds.ts';
import type { Command } from './editor-commands.ts';
import { PGN } from './editor-page.ts';
import { SETTING } from './small-book.ts';

/** A letter, a picture or a list of moves. Each occurs once in a small book. */
export interface Mark {
  name: string;
  place: number;
  /** Where its line begins. */
  line: number;
  /** Such as "heading". */
  lineType: string;
  /** The number of its page. */
  page: number;
  isInPageTitle: boolean;
  /** The type of the problem, game or variation around it. */
  block?: string;
  /** The id of that block. Otherwise the type of its diagram or picture, or of its page. */
  home: string;
  /** Such as "strong" for a bold letter. */
  format: string;
  /** Whether its line can have bold letters. */
  canBeBold: boolean;
  /** The name of the innermost list around it. */
  list?: string;
}

/** What begins the lines of a list of notes. In code, it stays text. */
const BULLETS = /^[\s•◦]*$/;
/** The kind of a list, with its first number. Returns undefined for other nodes. */
const listName = ({ type, attrs }: Node) =>
  /_list$/.test(type.name) && !type.isAtom ? `${type.name} ${attrs.order}` : undefined;

/** Moves without their tags, and without the blanks and the numbers of Black's moves, which aren't always written. */
const nameOfMoves = (pgn: string) => pgn.replace(/\[.*?\]|\s|\d+\.{3}/g, '');

/** The marks in a part of a book. */
export function marksOf(doc: Node, from = 0, to = doc.content.size): Mark[] {
  const marks: Mark[] = [];
  doc.descendants((node, place) => {
    const isMoves = node.type.name === 'move_list';
    const letters = node.isText ? [...(node.text ?? '')] : [];
    const names = isMoves ? [nameOfMoves(node.textContent)] : node.type.name === 'image' ? [node.attrs.src] : letters;
    for (const [i, name] of names.entries()) {
      const $at = doc.resolve(place + i);
      if (BULLETS.test(name) || $at.pos < from || $at.pos >= to) continue;
      const [line, around] = [$at.parent, $at.node(-1)];
      const block = isBlock(around.type.name) ? around.type.name : undefined;
      marks.push({
        name,
        place: $at.pos,
        line: $at.start(),
        lineType: line.type.name,
        page: $at.index(1),
        isInPageTitle: $at.depth === 3 && $at.index(2) === 0,
        block,
        format: node.marks.map(({ type }) => type.name).join(' '),
        canBeBold: !line.type.spec.code && !line.type.spec.placeholder,
        list: Array.from({ length: $at.depth }, (_, i) => listName($at.node(i + 1))).findLast(Boolean),
        home: block ? String(around.attrs['data-uuid']) : (line.isAtom ? line : $at.node(2)).type.name,
      });
    }
    return !isMoves;
  });
  return marks;
}

const count = (name: string, marks: readonly Mark[]) => marks.filter((mark) => mark.name === name).length;

/** Compares a book with what it was before a command. Returns the kind of the fault, and the mark that shows it. */
export function findFault(before: EditorState, after: EditorState, command: Command): string | undefined {
  try {
    after.doc.check();
  } catch (error) {
    return `invalid: ${(error as Error).message}`;
  }
  const { $from, $to } = after.selection;
  const isInText = $from.parent.inlineContent && $to.parent.inlineContent;
  if (after.selection instanceof TextSelection && !isInText) return 'cursor outside of a text';
  if (after.doc.eq(before.doc)) return undefined;
  if (command.isTakenBack) return 'changed the book';
  const { from } = before.selection;
  const { types = '' } = command;
  const isElsewhere = after.doc.textBetween(from, Math.min(from + types.length, after.doc.content.size)) !== types;
  if (before.selection instanceof TextSelection && isElsewhere) return `typed elsewhere: ${types}`;
  const old = marksOf(before.doc);
  const now = marksOf(after.doc);
  const kept = marksToKeep(old, before, command);
  return (
    findLoss(old, now, kept, command) ??
    findMoved(now, kept) ??
    findBrokenBlock(after.doc, old, command) ??
    findReformatted(old, now, before, command) ??
    findNewList(before.doc, now, command) ??
    findOtherKind(old, now, before, command)
  );
}

/** The marks that a command must leave where they are. */
function marksToKeep(old: Mark[], { selection }: EditorState, { replaces, erases, moved }: Command): Mark[] {
  const { from, to } = moved ?? (replaces ? selection : { from: 0, to: 0 });
  const isChanged = ({ place }: Mark) => from <= place && place < to;
  // Without its moves, a problem or game is useless.
  const emptied = old.filter((mark) => isChanged(mark) && mark.block && mark.name.length > 1);
  return old.filter((mark) => {
    const isBesideCursor = erases && selection.empty && mark.line === selection.$from.start();
    return !isChanged(mark) && !isBesideCursor && !emptied.some(({ home }) => home === mark.home);
  });
}

function findLoss(old: Mark[], now: Mark[], kept: Mark[], { adds = [], copies = [], moved }: Command) {
  const lost = (moved ? old : kept).find(({ name }) => count(name, now) === 0);
  if (lost) return `lost: ${lost.name}`;
  const added = adds.map(nameOfMoves);
  const missing = added.find((name) => count(name, now) === 0);
  if (missing) return `not added: ${missing}`;
  // Other letters are from moves that were pasted as text.
  const known = [...old, ...copies].map(({ name }) => name).concat(added);
  const doubled = known.find((name) => count(name, now) > known.filter((other) => other === name).length);
  return doubled && `doubled: ${doubled}`;
}

/** Finds marks that are in another order now, in another block or kind of page, or in the chapter before. */
function findMoved(now: Mark[], kept: Mark[]): string | undefined {
  let found = 0;
  let lastPage = -1;
  for (const { name, home, page } of now) {
    const next = kept[found];
    if (next?.name !== name || next.home !== home) continue;
    const isJoined = page === lastPage && kept[found - 1]?.page !== next.page;
    // Without its title, a chapter may continue the chapter before. A copy may be anywhere.
    if (isJoined && next.isInPageTitle && count(name, now) === 1) return `joined chapters: ${name}`;
    lastPage = page;
    found++;
  }
  const moved = kept[found];
  const { home = 'nowhere' } = now.find(({ name }) => name === moved?.name) ?? {};
  return moved && `moved from ${moved.home} to ${home}: ${moved.name}`;
}

/** Finds letters that have another format now, without having been selected, or only because they were moved. */
function findReformatted(old: Mark[], now: Mark[], { selection }: EditorState, command: Command): string | undefined {
  const { name, adds = [], copies, moved } = command;
  const isAsText = name.endsWith('as text') || (copies && selection.$from.parent.type.spec.code);
  if (isAsText) return undefined;
  const isSelected = ({ place }: Mark) => selection.from <= place && place < selection.to;
  const known = copies || moved ? [...old, ...(copies ?? [])] : old.filter((mark) => !isSelected(mark));
  const changed = now.find((mark) => {
    // The format of a title doesn't show. Words from there come without it.
    const shown = known.filter((each) => each.name === mark.name && (each.canBeBold || !each.format));
    const formats = shown.map(({ format }) => format);
    return mark.canBeBold && formats.length > 0 && !formats.includes(mark.format) && !adds.includes(mark.name);
  });
  return changed && `another format: ${changed.name}`;
}

/** Finds pasted or moved items in a list of a kind, or with a first number, that no list had before. */
function findNewList(before: Node, now: Mark[], { copies, moved }: Command): string | undefined {
  if (!copies && !moved) return undefined;
  const lists = new Set(copies?.map(({ list }) => list)).add(undefined);
  before.descendants((node) => void lists.add(listName(node)));
  const changed = now.find(({ list }) => !lists.has(list));
  return changed && `another list: ${changed.name}`;
}

/** Finds text that became a heading, code or the like, only because something was pasted beside it. */
function findOtherKind(old: Mark[], now: Mark[], { selection }: EditorState, { copies }: Command): string | undefined {
  if (!copies || !selection.empty) return undefined;
  const changed = old.find(({ name, lineType }) => {
    const types = now.filter((mark) => mark.name === name).map((mark) => mark.lineType);
    return types.length > 0 && !types.includes(lineType);
  });
  return changed && `another kind of line: ${changed.name}`;
}

/** Finds blocks that have lost their moves or settings or became others, and text in place of moves or in no chapter. */
function findBrokenBlock(after: Node, old: Mark[], { adds = [], copies = [] }: Command): string | undefined {
  const known = [...old, ...copies];
  const added = adds.map(nameOfMoves);
  let fault: string | undefined;
  after.descendants((node) => {
    const { name } = node.type;
    const moves = nameOfMoves((isBlock(name) ? node.lastChild : node)?.textContent ?? '');
    const before = known.filter((mark) => mark.name === moves);
    // A game that the search has inserted has no settings.
    const hadSettings = moves !== nameOfMoves(PGN) && before.some(({ block }) => block === name);
    const isReset = Object.entries(SETTING).some(([key, value]) => node.attrs[key] !== value);
    if (name === 'move_list' && moves && before.length === 0 && !added.includes(moves))
      fault = `text in moves: ${moves}`;
    const isOther =
      isBlock(name) && before.length > 0 && !added.includes(moves) && !before.some((mark) => mark.block === name);
    if (isOther) fault = `became a ${name}: ${moves}`;
    if (EXERCISES.includes(name) && !moves) fault = `empty ${name}`;
    if (name === 'learning_holder') fault = `text outside of chapters: ${node.textContent}`;
    if (hadSettings && isReset) fault = `lost settings: ${moves}`;
  });
  return fault;
}

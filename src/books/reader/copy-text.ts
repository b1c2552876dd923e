import { DOMParser, DOMSerializer } from 'prosemirror-model';
import { PgnParser } from '../../chess/pgn/pgn-parser.ts';
import { BLOCK } from '../document/block-kinds.ts';
import type { BookSchema } from '../document/book-schema.ts';
import { copyRules } from '../document/copied-markup.ts';
import { copySelected, plainText } from '../editor/insert/slices.ts';
import { readBlock } from '../moves/block-facts.ts';
import { startOf } from '../moves/shown-game.ts';

/**
 * Copies the selected text of the reader as an editor would. Otherwise, the clipboard would get what is drawn in place of
 * moves: buttons, and for each board the description for screen readers.
 */
export function copyText(event: ClipboardEvent, selected: Range, book: Element, schema: BookSchema): void {
  const lists = [...book.querySelectorAll('book-move-list')].filter((list) => selected.intersectsNode(list));
  const [first, last] = [lists[0], lists.at(-1)];
  if (!first || !last || !event.clipboardData) return;
  if (first.contains(selected.commonAncestorContainer)) return; // only some moves or words of a game are selected
  const range = withWholeGames(selected, first, last);
  const start = { node: range.startContainer, offset: range.startOffset, pos: undefined };
  const end = { node: range.endContainer, offset: range.endOffset, pos: undefined };
  const parser = new DOMParser(schema, copyRules(schema));
  const doc = parser.parse(book, { preserveWhitespace: true, findPositions: [start, end] });
  const [$from, $to] = [doc.resolve(start.pos ?? 0), doc.resolve(end.pos ?? doc.content.size)];
  const { content, openStart, openEnd } = copySelected({ $from, $to }, doc.slice($from.pos, $to.pos, true));
  const page = document.implementation.createHTMLDocument(); // where no boards are drawn
  const copy = page.body;
  copy.append(DOMSerializer.fromSchema(schema).serializeFragment(content, { document: page }));
  copy.firstElementChild?.setAttribute('data-pm-slice', `${openStart} ${openEnd} []`);
  for (const [i, list] of copy.querySelectorAll<HTMLElement>('book-move-list').entries()) {
    if (!lists[i]?.querySelector('move-list:not(.ov-hidden)')) hideSolution(list);
  }
  event.clipboardData.setData('text/html', copy.innerHTML);
  const shown = DOMParser.fromSchema(schema).parseSlice(copy, { preserveWhitespace: true });
  event.clipboardData.setData('text/plain', plainText(shown));
  event.preventDefault();
}

/** Adds the rest of the games in which a selection begins and ends. */
function withWholeGames(selected: Range, first: Element, last: Element): Range {
  const range = selected.cloneRange();
  const frameOf = (list: Element) => list.closest(BLOCK) ?? list.closest('.movelistblock') ?? list;
  if (frameOf(first).contains(range.startContainer)) range.setStartBefore(frameOf(first));
  if (frameOf(last).contains(range.endContainer)) range.setEndAfter(frameOf(last));
  return range;
}

/** Leaves only the position of a problem for other programs. Our editor gets the moves from an attribute. */
function hideSolution(list: HTMLElement): void {
  const block = readBlock(list);
  const [game] = block.kind === 'problem' ? new PgnParser().parsePGN(list.textContent).pgnGames : [];
  if (!game) return;
  list.dataset.pgn = list.textContent;
  list.textContent = `[SetUp "1"]\n[FEN "${startOf(game.moveList, block).fen}"]\n\n*`;
}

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
    writeAsShown(list, !lists[i]?.querySelector('move-list:not(.ov-hidden)'));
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

/**
 * Writes moves for other programs as the reader shows them: without tags in a sentence, and of a problem whose solution is
 * hidden, only the position. Our editor gets all from an attribute.
 */
function writeAsShown(list: HTMLElement, isHidden: boolean): void {
  const pgn = list.textContent;
  const block = readBlock(list);
  const isSecret = block.kind === 'problem' && isHidden;
  const [game] = isSecret || block.kind === 'inline' ? new PgnParser().parsePGN(pgn).pgnGames : [];
  if (!game) return;
  list.dataset.pgn = pgn;
  list.textContent = isSecret
    ? `[SetUp "1"]\n[FEN "${startOf(game.moveList, block).fen}"]\n\n*`
    : game.moveList.toPGN({ outputNumericalNag: false });
}

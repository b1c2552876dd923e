import { DOMParser, DOMSerializer } from 'prosemirror-model';
import type { BookSchema } from '../document/book-schema.ts';
import { copyRules } from '../document/copied-markup.ts';
import { copySelected, plainText } from '../editor/insert/slices.ts';

/**
 * Copies the selected text of the reader as an editor would. Otherwise, the clipboard would get what is drawn in place of
 * moves: buttons, and for each board the description for screen readers.
 */
export function copyText(event: ClipboardEvent, book: Element, schema: BookSchema): void {
  const range = getSelection()?.rangeCount ? getSelection()?.getRangeAt(0) : undefined;
  const lists = [...book.querySelectorAll('book-move-list')];
  if (!range || !event.clipboardData || !lists.some((list) => range.intersectsNode(list))) return;
  const start = { node: range.startContainer, offset: range.startOffset, pos: undefined };
  const end = { node: range.endContainer, offset: range.endOffset, pos: undefined };
  const parser = new DOMParser(schema, copyRules(schema));
  const doc = parser.parse(book, { preserveWhitespace: true, findPositions: [start, end] });
  const [$from, $to] = [doc.resolve(start.pos ?? 0), doc.resolve(end.pos ?? doc.content.size)];
  const copied = copySelected({ $from, $to }, doc.slice($from.pos, $to.pos, true));
  const { content, openStart, openEnd } = copied;
  if (content.size === 0) return; // only some moves of a game are selected
  const page = document.implementation.createHTMLDocument(); // where no boards are drawn
  const copy = page.body;
  copy.append(DOMSerializer.fromSchema(schema).serializeFragment(content, { document: page }));
  copy.firstElementChild?.setAttribute('data-pm-slice', `${openStart} ${openEnd} []`);
  event.clipboardData.setData('text/html', copy.innerHTML);
  event.clipboardData.setData('text/plain', plainText(copied));
  event.preventDefault();
}

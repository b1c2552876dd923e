/*
 * Gives the parser markup as other programs write it and compares the resulting nodes with what a
 * book should hold. The markup is filled into a detached element first, because the parser reads
 * elements, not strings. Besides the structure, the tests check the time for very long input and
 * the first numbers of nested lists.
 */
import { expect, test } from 'vitest';
import { fill, trusted } from '../../../foundation/markup.ts';
import { bookSchema, makeBlock } from '../../document/book-schema.ts';
import { PasteParser } from './paste-parser.ts';

/** An item of a list, as office programs write it. */
const item = (level: number, sign: string, text: string) =>
  `<p style='text-indent:-18.0pt;mso-list:l0 level${level} lfo1'><![if !supportLists]><span style='mso-list:Ignore'>${sign}<span>&nbsp; </span></span><![endif]>${text}</p>\n`;

// In the office list, a deeper level goes into the item before it, and a change from numbers to
// bullets on the same level begins a new list: 5. and 6. share one, while Rest gets another. Table
// cells of one line are joined by an em space, but a cell with two paragraphs keeps them apart.
test.each([
  [
    'an office list',
    `<p>Plans</p>\n${item(1, '5.', 'Trade')}${item(2, '·', 'Rooks')}${item(2, 'o', 'Queens')}${item(1, '6.', 'Win')}${item(1, '·', 'Rest')}`,
    'paragraph("Plans"), ordered_list(list_item(paragraph("Trade"), bullet_list(list_item(paragraph("Rooks")), list_item(paragraph("Queens")))), list_item(paragraph("Win"))), bullet_list(list_item(paragraph("Rest")))',
  ],
  [
    'a list of notes',
    '<p>• one</p><p>◦&nbsp;inner</p><p>1. e4 e5</p>',
    'bullet_list(list_item(paragraph("one"), bullet_list(list_item(paragraph("inner"))))), paragraph("1. e4 e5")',
  ],
  [
    'a list that begins with an inner one',
    '<ul><ul><li>one</li></ul><li>two</li></ul>',
    'bullet_list(list_item(paragraph("one")), list_item(paragraph("two")))',
  ],
  [
    'a corrected text',
    '<p>White is <del>worse</del><ins>better</ins><a href="#_msocom_1">[A1]</a>.<a href="#note">1</a></p><div style="mso-element:comment-list"><p>Sure?</p></div>',
    'paragraph("White is better.1")',
  ],
  [
    'a text with empty lines',
    '<div><p>One<span><br></span>more</p><br><p>Two<br>\n</p></div>',
    'paragraph("One", hard_break, "more"), paragraph, paragraph("Two")',
  ],
  [
    'a table',
    '<table><tr><td>Anna</td><td><p>1½</p></td></tr><tr><td>Bert</td><td>½</td></tr></table>',
    'paragraph("Anna\u20031½"), paragraph("Bert\u2003½")',
  ],
  [
    'a table that arranges a page',
    '<table><tr><td><p>One</p><p>Two</p></td><td>Three</td></tr></table>',
    'paragraph("One"), paragraph("Two"), paragraph("Three")',
  ],
  [
    'a table in a cell',
    '<table><tr><td><table><tr><td>a</td><td>b</td></tr></table></td></tr></table>',
    'paragraph("a\u2003b")',
  ],
  [
    'text with looks',
    '<p style="color:red"><span style="font-size:40px"><b>Big</b></span></p>',
    'paragraph(strong("Big"))',
  ],
  ['a mail', '<div>Hello,</div><div>a <b>game</b></div>', 'paragraph("Hello,"), paragraph("a ", strong("game"))'],
  [
    'a line between paragraphs',
    '<p>One</p>two <b>three</b><p>Four</p>',
    'paragraph("One"), paragraph("two ", strong("three")), paragraph("Four")',
  ],
  ['a part of a line', '<b>Mate</b> in two', 'paragraph(strong("Mate"), " in two")'],
  [
    'a script',
    '<p onclick="x()">Text<script>x()</script><img src="data:image/png;base64,AA"></p>',
    'paragraph("Text")',
  ],
])('%s is pasted as text of the book, also at the title of a game', (_, markup, expected) => {
  const pasted = document.createElement('div');
  fill(pasted, trusted(markup));
  // Position 0 is before the title and 1 is inside it. The parser drops this context for foreign
  // markup, so the title must not influence the result.
  const context = makeBlock(bookSchema, 'chess_game', null, 'Title', '1. e4 *').resolve(1);
  // The string shows nodes, text and marks, but neither attributes nor how far the slice is open.
  expect(new PasteParser(bookSchema).parseSlice(pasted, { context }).content.toString()).toBe(`<${expected}>`);
});

test.each([
  ['many lines', 'a<br>'.repeat(20_000)],
  ['a hostile style', `<p style="${'mso-list:'.repeat(80_000)}">a</p>`],
])('a clipboard with %s is read without a long wait', (_, markup) => {
  const pasted = document.createElement('div');
  fill(pasted, trusted(markup));
  // The clock starts after the browser has built the elements, so only the parser is timed.
  const start = performance.now();
  new PasteParser(bookSchema).parseSlice(pasted);
  expect(performance.now() - start).toBeLessThan(5000);
});

test('an inner list of an office program keeps its own numbers', () => {
  const pasted = document.createElement('div');
  fill(pasted, trusted(item(1, '2.', 'Plans') + item(2, '2.1.', 'Trade')));
  const { content } = new PasteParser(bookSchema).parseSlice(pasted);
  expect(content.firstChild?.attrs.order).toBe(2);
  // The path leads from the outer list to its first item and on to the inner list, which follows
  // the item's paragraph. From 2.1. the list takes the 1, not the 2 of the outer level.
  expect(content.firstChild?.firstChild?.lastChild?.attrs.order).toBe(1);
});

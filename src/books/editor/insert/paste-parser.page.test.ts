import { expect, test } from 'vitest';
import { fill, trusted } from '../../../foundation/markup.ts';
import { bookSchema, makeBlock } from '../../document/book-schema.ts';
import { PasteParser } from './paste-parser.ts';

test.each([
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
  const context = makeBlock(bookSchema, 'chess_game', null, 'Title', '1. e4 *').resolve(1);
  expect(new PasteParser(bookSchema).parseSlice(pasted, { context }).content.toString()).toBe(`<${expected}>`);
});

import { expect, test } from 'vitest';
import { fill, trusted } from '../../../foundation/markup.ts';
import { bookSchema } from '../../document/book-schema.ts';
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
  ['a part of a line', '<b>Mate</b> in two', 'paragraph(strong("Mate"), " in two")'],
  [
    'a script',
    '<p onclick="x()">Text<script>x()</script><img src="data:image/png;base64,AA"></p>',
    'paragraph("Text")',
  ],
])('%s is pasted as text of the book', (_, markup, expected) => {
  const pasted = document.createElement('div');
  fill(pasted, trusted(markup));
  expect(new PasteParser(bookSchema).parseSlice(pasted).content.toString()).toBe(`<${expected}>`);
});

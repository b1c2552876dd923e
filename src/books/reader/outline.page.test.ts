/*
 * Checks which names `outline` gives to untitled parts for each kind of list, using one small book
 * that isn't attached to the page.
 */
import { expect, test } from 'vitest';
import { fill, html } from '../../foundation/markup.ts';
import { outline } from './outline.ts';

// Each row has a kind and the titles expected for it, in the order of the book. A chapter title of
// a single space counts as untitled, while the empty `h3` gets no entry at all.
test.each([
  ['document', ['Book title', 'Chapter title', 'Pins']],
  ['problem', ['Problem title', 'Mate in two']],
  ['game', ['Game title']],
  ['repertoire', ['Chapter title', 'Variation title']],
] as const)('untitled parts have a name in the list of the kind "%s"', (type, names) => {
  const book = document.createElement('main');
  fill(
    book,
    html`<div class="titlepage page"><h1 class="booktitle title"></h1></div>
      <div class="chapter page">
        <h2 class="chaptertitle title"> </h2><h3></h3><h3>Pins</h3>
        <div class="chessproblem"><p class="problemtitle"></p></div>
        <div class="chessproblem"><p class="problemtitle">Mate in two</p></div>
        <div class="chessgame"><p class="gametitle"></p></div>
        <div class="repertoiremoves"><p class="variationtitle"></p></div>
      </div>`,
  );
  expect(outline(book, type).map(({ title }) => title)).toEqual(names);
});

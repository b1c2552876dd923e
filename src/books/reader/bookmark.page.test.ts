import { expect, onTestFinished, test } from 'vitest';
import { fill, html } from '../../foundation/markup.ts';
import type { BookPages } from './book-pages.ts';
import { type Bookmark, Bookmarks } from './bookmark.ts';

test('a reader who returns from a later page to where the book had opened finds that place again', () => {
  const text = document.body.appendChild(document.createElement('main'));
  text.style.cssText = 'height: 200px; overflow: auto';
  fill(text, html`${[0, 1, 2, 3].map((index) => html`<p style="height: 200px" data-memory-index="${index}">…</p>`)}`);
  const places = [...text.querySelectorAll('p')];
  const pages = { placesInSight: () => places, findPlace: (index: number) => places[index] };
  const saved: Bookmark[] = [];
  const bookmarks = new Bookmarks(text, pages as unknown as BookPages, (place) => void saved.push(place));
  onTestFinished(() => {
    bookmarks.destroy();
    text.remove();
  });
  const stopAt = (index: number) => {
    bookmarks.letGo();
    places[index]?.scrollIntoView();
    bookmarks.paused();
  };
  bookmarks.restore({ index: 1, subIndex: 0 });
  for (const index of [1, 2, 1]) stopAt(index);
  expect(saved.map(({ index }) => index)).toEqual([2, 1]);
});

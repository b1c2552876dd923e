/*
 * Drives `Bookmarks` with a stub of `BookPages` and records which places it saves as the text is
 * scrolled. `openBook` first restores a bookmark at index 1. After that, each `stopAt` plays one
 * move of the reader: let go, scroll, pause.
 */
import { expect, onTestFinished, test } from 'vitest';
import { fill, html } from '../../foundation/markup.ts';
import type { BookPages } from './book-pages.ts';
import { type Bookmark, Bookmarks } from './bookmark.ts';

/** Opens a book at its second paragraph. `heights` are those of its paragraphs, in px. */
function openBook(heights: number[]) {
  const text = document.body.appendChild(document.createElement('main'));
  text.style.cssText = 'height: 200px; overflow: auto';
  const paragraphs = heights.map((px, i) => html`<p style="height: ${px}px; margin: 0" data-memory-index="${i}"></p>`);
  fill(text, html`${paragraphs}`);
  const places = [...text.querySelectorAll('p')];
  // Lists all paragraphs, even those scrolled away, so the list alone doesn't tell which one is
  // being read.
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
  return { stopAt, savedPlaces: () => saved.map(({ index }) => index) };
}

test('a reader who returns from a later page to where the book had opened finds that place again', () => {
  const { stopAt, savedPlaces } = openBook([200, 200, 200, 200]);
  // The first stop is where the book opened and saves nothing, but the return to it from index 2
  // does.
  for (const index of [1, 2, 1]) stopAt(index);
  expect(savedPlaces()).toEqual([2, 1]);
});

test('a bookmark points to the text that the reader sees, not to an empty paragraph above', () => {
  // Paragraph 2 has no height, so its top is at 400px, just like that of paragraph 3.
  const { stopAt, savedPlaces } = openBook([200, 200, 0, 200, 200]);
  stopAt(3);
  expect(savedPlaces()).toEqual([3]);
});

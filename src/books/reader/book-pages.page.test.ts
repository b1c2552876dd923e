/*
 * Builds a book of 42 pages as JSON and checks how `BookPages` fills it and numbers its places for
 * a bookmark. The test opens the book in the middle, looks up places on pages that still wait, and
 * then fills the rest. It awaits nothing, so neither the observer nor a timer can fill pages
 * between the steps and change the counts.
 */
import { expect, onTestFinished, test } from 'vitest';
import { GAME, PROBLEM, VARIATION } from '../document/block-kinds.ts';
import { buildBookSchema } from '../document/book-schema.ts';
import type { JsonNode } from '../study/flow-builder.ts';
import { BookPages } from './book-pages.ts';

const text = (content: string): JsonNode[] => [{ type: 'text', text: content }];
const paragraph = (content: string): JsonNode => ({ type: 'paragraph', content: text(content) });
const problem = (uuid: string): JsonNode => ({
  type: 'chess_problem',
  attrs: { 'data-uuid': uuid },
  content: [
    { type: 'problem_title', content: text(uuid) },
    { type: 'move_list_block', content: [{ type: 'move_list', content: text('1. e4 *') }] },
  ],
});

/** A title page, an introduction, and 40 chapters with two paragraphs, a quotation and two problems each. */
function longBook(): JsonNode {
  // Each chapter has four places: its two paragraphs and its two problems. The quotation's
  // paragraph isn't a child of the chapter itself, so it doesn't count.
  const chapter = (n: number): JsonNode => ({
    type: 'chapter',
    content: [
      { type: 'chapter_title', content: text(`Chapter ${n}`) },
      paragraph(`first ${n}`),
      { type: 'blockquote', content: [paragraph('no place of its own')] },
      { type: 'chess_problem_group', content: [problem(`a ${n}`), problem(`b ${n}`)] },
      paragraph(`last ${n}`),
    ],
  });
  const pages: JsonNode[] = [
    { type: 'title_page', content: [{ type: 'book_title', content: text('Long') }, paragraph('x')] },
    { type: 'introduction', content: [{ type: 'chapter_title', content: text('Before') }, problem('early')] },
    ...Array.from({ length: 40 }, (_, n) => chapter(n)),
  ];
  return { type: 'doc', content: [{ type: 'book', content: pages }] };
}

test('a long book stands open at its bookmark while most of its pages still wait, and then has the same places', () => {
  const element = document.body.appendChild(document.createElement('main'));
  element.style.cssText = 'height: 200px; overflow: auto';
  const pages = new BookPages(element, buildBookSchema({ renderSchema: true }));
  onTestFinished(() => {
    pages.destroy();
    element.remove();
  });
  const filled = () => element.querySelectorAll('.page:not(:empty)').length;
  // The introduction's problem is place 0, so chapter n begins at 1 + 4n, and 81 opens chapter 20.
  // Filling begins one page earlier, with chapters 19, 20 and 21.
  pages.show(longBook(), 81);
  expect([element.querySelectorAll('.page').length, filled()]).toEqual([42, 3]);
  // The kinds are known from the JSON, before most pages are filled.
  expect([PROBLEM, GAME, VARIATION].map((block) => pages.holds(block))).toEqual([true, false, false]);
  // A lookup fills its page if that still waits. The last place is 1 + 4 * 39 + 3 = 160.
  const names = [0, 81, 82, 84, 160, 161].map((place) => pages.findPlace(place)?.textContent?.replace('1. e4 *', ''));
  expect(names).toEqual(['early', 'first 20', 'a 20', 'last 20', 'last 39', undefined]);
  pages.complete();
  const places = [...element.querySelectorAll('.chapter > p, div[data-uuid]')];
  expect(filled()).toBe(42);
  expect(places.map((place) => Number(place.getAttribute('data-memory-index')))).toEqual([...places.keys()]);
});

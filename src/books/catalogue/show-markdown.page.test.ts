/*
 * Checks both stages of showing a Markdown text, first plain paragraphs and then the formatted
 * version once the parser has loaded, as well as the short summaries for lists. The formatted
 * stage is asynchronous and therefore polled for.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { shortSummary, showMarkdown } from './show-markdown.ts';

test('a text shows its paragraphs at once, without the signs that format it later', async () => {
  const place = document.body.appendChild(document.createElement('div'));
  const paragraphs = () => [...place.querySelectorAll('p')].map(({ textContent }) => textContent);
  showMarkdown(place, '**One plan** for [White](https://example.org)\n\nRead `it` first');
  expect(paragraphs()).toEqual(['One plan for White', 'Read it first']);
  await expect.poll(() => place.querySelector('strong')?.textContent).toBe('One plan');
  expect(paragraphs()).toEqual(['One plan for White', 'Read it first']);
});

test('a long text shows its beginning, and more each time that the reader asks, but never a part of a game', async () => {
  const place = document.body.appendChild(document.createElement('div'));
  const count = (selector: string) => place.querySelectorAll(selector).length;
  const words = '*a* '.repeat(600);
  // The comment inside the game has 990 characters, enough to tempt a cut in the middle of it.
  showMarkdown(place, `${words}\n\n[pgn]\n1. e4 {${'many words '.repeat(90)}} e5\n[/pgn]\n\n${words}`);
  await expect.poll(() => count('pgn-viewer')).toBe(1);
  expect(place.querySelector('pgn-viewer')?.textContent).toMatch(/e5$/);
  // The first part holds the 600 words before the game and fewer than 200 of those after it. One
  // click adds the rest, 1200 in all, without doubling the viewer.
  expect(count('em')).toBeLessThan(800);
  await userEvent.click(place.querySelector('.ov-show-more') as Element);
  expect([count('em'), count('pgn-viewer'), count('.ov-show-more')]).toEqual([1200, 1, 0]);
});

test('a list shows the beginning of a summary, without boards', () => {
  expect(shortSummary('Mates\n\n[fen]8/8/8/8/8/8/8/8 w[/fen] for *all*')).toBe('Mates\n\n for *all*');
  // Link text that looks like a board tag must stay.
  expect(shortSummary('A [PGN](https://example.org) for all')).toBe('A [PGN](https://example.org) for all');
  // Tags that are never closed must not leave any remains.
  expect(shortSummary('[fen]'.repeat(10_000))).toBe('');
  expect(shortSummary('many words '.repeat(1000))).toMatch(/^(many words )+(many )?…$/);
  expect(shortSummary('x'.repeat(10_000))).toHaveLength(602);
});

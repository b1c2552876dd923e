import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { shortSummary, showMarkdown } from './show-markdown.ts';

test('a long text shows its beginning, and more each time that the reader asks', async () => {
  const place = document.body.appendChild(document.createElement('div'));
  const words = () => place.querySelectorAll('em').length;
  showMarkdown(place, '*a* '.repeat(2000));
  await expect.poll(words).toBe(750);
  for (const count of [1500, 2000]) {
    await userEvent.click(place.querySelector('.ov-show-more') as Element);
    expect(words()).toBe(count);
  }
  expect(place.querySelector('.ov-show-more')).toBeNull();
});

test('a list shows the beginning of a summary, without boards', () => {
  expect(shortSummary('Mates\n\n[fen]8/8/8/8/8/8/8/8 w[/fen] for *all*')).toBe('Mates\n\n for *all*');
  expect(shortSummary('[fen]'.repeat(10_000))).toBe('');
  expect(shortSummary('many words '.repeat(1000))).toMatch(/^(many words )+(many )?…$/);
  expect(shortSummary('x'.repeat(10_000))).toHaveLength(602);
});

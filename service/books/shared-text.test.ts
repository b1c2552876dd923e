import { expect, test } from 'vitest';
import { SharedText } from './shared-text.ts';
import { chapter, p, quote } from './writing.ts';

test('a text takes a quote in a quote, but not so many that it could not be saved', () => {
  const text = new SharedText(
    { type: 'doc', content: [{ type: 'book', content: [chapter('One', p('x')).toJSON()] }] },
    1,
  );
  let quotes = quote('x').toJSON();
  for (let i = 1; i < 60; i++) quotes = { type: 'blockquote', content: [quotes] };
  const insert = (place: number) => [{ stepType: 'replace', from: place, to: place, slice: { content: [quotes] } }];
  const afterTitle = 7;
  expect(text.take(1, insert(afterTitle), 'a')).toHaveLength(1);
  expect(() => text.take(2, insert(afterTitle + 60), 'a')).toThrow('levels');
  expect(text.version).toBe(2);
});

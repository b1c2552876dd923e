/*
 * Checks how a shared book text takes editing steps: what it refuses, what is undone when a change
 * to the store fails, and how versions count. Taking steps is a generator, which `atOnce` runs to
 * its end; the third test advances it by hand to see what lies between. Each accepted step raises
 * the version by one, so the expected versions follow from the number of steps.
 */
import { expect, test } from 'vitest';
import { atOnce } from '../../src/foundation/util/slices.ts';
import { Store } from '../storage/store.ts';
import { BookTexts, readText } from './book-texts.ts';
import { MAX_KEPT_STEPS, SharedText } from './shared-text.ts';
import { chapter, p, quote } from './writing.ts';

test('a text takes a quote in a quote, but not so many that it could not be saved', () => {
  const text = new SharedText(
    { type: 'doc', content: [{ type: 'book', content: [chapter('One', p('x')).toJSON()] }] },
    1,
  );
  // One quote and 59 more around it make 60 levels.
  let quotes = quote('x').toJSON();
  for (let i = 1; i < 60; i++) quotes = { type: 'blockquote', content: [quotes] };
  const insert = (place: number) => [{ stepType: 'replace', from: place, to: place, slice: { content: [quotes] } }];
  // Book, chapter and title open at 0, 1 and 2, "One" fills 3 to 6, and the title closes before 7.
  const afterTitle = 7;
  expect(atOnce(text.take(1, insert(afterTitle), 'a'))).toHaveLength(1);
  // Sixty opening quotes further on is inside the innermost one, so this would make 120 levels.
  expect(() => atOnce(text.take(2, insert(afterTitle + 60), 'a'))).toThrow('levels');
  expect(text.version).toBe(2);
});

test('steps that could not be kept have not happened, also before the service has read the book anew', () => {
  const store = new Store();
  const texts = new BookTexts(store);
  const book = { type: 'doc', content: [{ type: 'book', content: [chapter('One', p('x')).toJSON()] }] };
  store.change(() => texts.add(1, atOnce(readText(book))));
  const write = () => {
    const steps = [{ stepType: 'replace', from: 8, to: 8, slice: { content: [{ type: 'text', text: 'lost' }] } }];
    expect(atOnce(texts.take(1, { version: 1, steps, clientID: 'a' }))).toBeDefined();
    // The step must be visible before the error, or the last check would prove nothing.
    expect(texts.of(1).document.textContent).toContain('lost');
    throw new Error('broken');
  };
  expect(() => store.change(write)).toThrow('broken');
  expect(texts.of(1).document.textContent).toBe('Onex');
});

test('steps are applied one by one, so that others are answered meanwhile, and all at once for readers', () => {
  const text = new SharedText({ type: 'doc', content: [{ type: 'book', content: [chapter('One', p('x')).toJSON()] }] });
  const step = { stepType: 'replace', from: 8, to: 8, slice: { content: [{ type: 'text', text: 'a' }] } };
  const work = text.take(1, [step, step, step], 'a');
  // Three steps give three pauses, and none of them shows a half-changed text.
  for (let i = 0; i < 3; i++) expect([work.next().done, text.document.textContent]).toEqual([false, 'Onex']);
  expect(work.next()).toMatchObject({ done: true, value: { length: 3 } });
  expect([text.version, text.document.textContent]).toEqual([4, 'Oneaaax']);
});

test('it is known which steps of an editor were the last ones, also when they are no longer kept', () => {
  const store = new Store();
  const texts = new BookTexts(store);
  const book = { type: 'doc', content: [{ type: 'book', content: [chapter('One', p('x')).toJSON()] }] };
  store.change(() => texts.add(1, atOnce(readText(book))));
  const step = { stepType: 'replace', from: 8, to: 8, slice: { content: [{ type: 'text', text: 'a' }] } };
  const write = (clientID: string, count: number) =>
    store.change(() => {
      atOnce(texts.take(1, { version: texts.of(1).version, steps: Array(count).fill(step), clientID }));
      atOnce(texts.saveWhole(1));
    });
  write('a', 2);
  write('b', MAX_KEPT_STEPS);
  write('c', 1);
  // The second text comes from a new `BookTexts`, so it can know the editors only from the store.
  for (const text of [texts.of(1), new BookTexts(store).of(1)]) {
    // From version 1, two steps lead to 3, `MAX_KEPT_STEPS` more to 1003, and one to 1004; "d" has
    // written nothing.
    expect(['a', 'b', 'c', 'd'].map((id) => text.ownVersionOf(id))).toEqual([3, 1003, 1004, undefined]);
  }
});

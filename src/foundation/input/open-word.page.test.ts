/*
 * Checks which changes to a text wait for the word that a keyboard is composing, and what lets
 * them go, by composing words in fresh fields and then disturbing them.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { html, htmlToFragment } from '../markup.ts';
import { DeviceInfo } from '../page/device.ts';
import { chromiumTest, compose, endWord } from '../page/test-browsers.ts';
import { afterWord, hasOpenWord } from './open-word.ts';

const KINDS = {
  field: html`<input>`,
  'formatted text': html`<div contenteditable="true"><p>one</p><p>two</p></div>`,
};

/** Begins a word in a new field. */
async function openField(kind: keyof typeof KINDS = 'field') {
  document.body.append(htmlToFragment(KINDS[kind]));
  const field = document.body.lastElementChild as HTMLInputElement;
  onTestFinished(() => field.remove());
  field.focus();
  await compose('ro');
  return field;
}

/**
 * Never aborted, so changes that wait with it aren't dropped.
 */
const life = new AbortController().signal;

chromiumTest.each<[string, (field: HTMLInputElement) => unknown]>([
  ['the keyboard has ended the word', () => endWord('rook')],
  ['the user taps elsewhere', (field) => field.blur()],
  ['the field leaves the page', (field) => field.remove()],
  [
    'a script changes the text',
    (field) => {
      // This empties an input, and the next line formatted text. Neither touches the word in the
      // other kind of field.
      field.value = '';
      field.replaceChildren();
    },
  ],
  ['the user of an Android phone pauses', () => vi.advanceTimersByTime(6000)],
])('changes that wait are made in turn once %s', async (_, end) => {
  // Just the clock that measures the pause is faked, and one row moves it by 6000 ms, beyond
  // MAX_PAUSE_MS. The timer of the repeated check stays real, so `expect.poll` can wait for it.
  vi.useFakeTimers({ toFake: ['performance'] });
  const isAndroid = vi.spyOn(DeviceInfo, 'isAndroid').mockReturnValue(true);
  onTestFinished(() => {
    vi.useRealTimers();
    isAndroid.mockRestore();
  });
  for (const kind of ['field', 'formatted text'] as const) {
    const field = await openField(kind);
    const made: number[] = [];
    for (const change of [1, 2]) afterWord(field, () => made.push(change), life);
    // Another letter renews the word's text and time, so the changes go on waiting.
    await compose('roo');
    expect(made).toEqual([]);
    await end(field);
    await expect.poll(() => made).toEqual([1, 2]);
  }
});

chromiumTest('a word stays open while its user pauses, if the keyboard would not notice a change', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const field = await openField();
  vi.advanceTimersByTime(600_000);
  expect(hasOpenWord(field)).toBe(true);
});

chromiumTest('a word stays open when the text around its paragraph changes', async () => {
  const text = await openField('formatted text');
  // The word is compared with the node at the cursor, not with the whole field, so text beside the
  // paragraph doesn't end it.
  text.append('three');
  expect(hasOpenWord(text)).toBe(true);
});

chromiumTest('a change that waits is dropped with the owner of the field', async () => {
  const field = await openField();
  const owner = new AbortController();
  const change = vi.fn();
  afterWord(field, change, owner.signal);
  owner.abort();
  // The end of the word makes `runDue` go through the waiting changes. It removes the aborted one
  // without running it.
  await endWord('rook');
  expect(change).not.toHaveBeenCalled();
});

test('without an open word, a change is made at once', () => {
  const change = vi.fn();
  afterWord(document.body, change, life);
  expect(change).toHaveBeenCalledOnce();
});

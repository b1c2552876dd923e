/*
 * Checks the two ways to save a file: through the browser's picker, or through a link if there is
 * none or it may not open.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { downloadData } from './download.ts';

/**
 * Slash and question mark can't stay in a file's name, so a link saves "A/B?.pgn" as "A_B_.pgn".
 */
const game = { data: '1. e4', filename: 'A/B?.pgn' };
const refusing = (name: string) => () => Promise.reject(new DOMException('', name));

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

// Closing the picker is the user's decision, so no link may save the file after all.
test.each([
  ['there is no picker', undefined, ['A_B_.pgn']],
  ['the picker may not open', refusing('SecurityError'), ['A_B_.pgn']],
  ['the user closes the picker', refusing('AbortError'), []],
])('when %s, links save what is left to save', async (_, picker, names) => {
  vi.stubGlobal('showSaveFilePicker', picker);
  const clicked = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  await downloadData(game);
  expect(clicked.mock.contexts.map((link) => (link as HTMLAnchorElement).download)).toEqual(names);
});

// WebKit for Linux has no such folder.
test.runIf('storage' in navigator)(
  'the chosen file gets the data, and one that cannot be written is a failure',
  async () => {
    // The browser's private folder gives real file handles without a dialog.
    const folder = await navigator.storage.getDirectory();
    const file = await folder.getFileHandle('game.pgn', { create: true });
    vi.stubGlobal('showSaveFilePicker', async () => file);
    await downloadData(game);
    expect(await (await file.getFile()).text()).toBe('1. e4');
    await folder.removeEntry('game.pgn');
    // The picker has worked here and only the writing fails, so the caller must hear of it.
    vi.stubGlobal('showSaveFilePicker', async () => ({ createWritable: refusing('QuotaExceededError') }));
    await expect(downloadData(game)).rejects.toMatchObject({ name: 'QuotaExceededError' });
  },
);

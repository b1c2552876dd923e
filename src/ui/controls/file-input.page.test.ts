/*
 * Drives the file button in a browser page, from the choice of files to the event or notice that
 * follows. Each test calls open, which draws a fresh control into one shared main element and
 * collects the content of its events. Files are read asynchronously, so those results are polled
 * for.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../styles/app.css';
import { fill } from '../../foundation/markup.ts';
import { snackbar } from '../notices/snackbar.ts';
import { FileInputElement } from './file-input.ts';

const main = document.body.appendChild(document.createElement('main'));

function open() {
  fill(main, FileInputElement.create({ label: 'Upload', title: 'Import from PGN', accept: '.pgn' }));
  const control = main.querySelector('file-input') as FileInputElement;
  const input = control.querySelector('input') as HTMLInputElement;
  const contents: string[] = [];
  control.addEventListener('file-uploaded', (event) => contents.push((event as CustomEvent).detail.content));
  const choose = (...files: File[]) => {
    // A file input takes no array, only a FileList, which a DataTransfer can supply.
    const chosen = new DataTransfer();
    for (const file of files) chosen.items.add(file);
    input.files = chosen.files;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  };
  return { input, contents, choose };
}

test('the chosen files arrive as one text, in their order, and can be chosen again', async () => {
  const { input, contents, choose } = open();
  const long = '1. e4 '.repeat(100_000);
  const utf16 = new Uint8Array([0xff, 0xfe, 0x52, 0, 0xe9, 0]);
  choose();
  // The empty file still adds its line feed, hence two in a row. The third begins with a UTF-16
  // byte order mark, so its other four bytes become R and é.
  choose(new File([long], 'a.pgn'), new File([], 'b.pgn'), new File([utf16], 'c.pgn'));
  await expect.poll(() => contents).toEqual([`${long}\n\nRé\n`]);
  expect(input.value).toBe('');
});

test('a file that cannot be read is named in a notice, and nothing arrives', async () => {
  const { contents, choose } = open();
  const gone = new File(['1. d4'], '<b>gone.pgn');
  const reading = vi.spyOn(Blob.prototype, 'arrayBuffer');
  onTestFinished(() => reading.mockRestore());
  // Reads start in the order of the files: the first succeeds, the second fails, and that one
  // failure holds back both texts.
  reading.mockResolvedValueOnce(new ArrayBuffer(0)).mockRejectedValueOnce(new DOMException('gone', 'NotFoundError'));
  choose(new File(['1. e4'], 'good.pgn'), gone);
  await expect.poll(() => snackbar.textContent.trim()).toBe('Could not read the file <b>gone.pgn');
  expect(contents).toEqual([]);
});

test('a tap, Enter and the space bar each open the chooser', async () => {
  const { input } = open();
  let opened = 0;
  input.addEventListener('click', (event) => {
    // Keeps the real chooser closed while the click still counts.
    event.preventDefault();
    opened++;
  });
  await userEvent.click(main.querySelector('[role="button"]') as Element);
  await userEvent.keyboard('{Enter} ');
  expect(opened).toBe(3);
});

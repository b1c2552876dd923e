/*
 * Checks that text stays where it is on the screen, first while pages above it grow, then when an
 * editor is focused by a script. The first test switches off the browser's own scroll anchoring,
 * which would otherwise hide a failure of `keepInSight`.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../markup.ts';
import { focusInPlace, keepInSight } from './keep-in-sight.ts';
import { nextFrame } from './test-frame.ts';

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

test('in a browser that does not scroll along, readers keep their place when pages above get their content', async () => {
  vi.spyOn(CSS, 'supports').mockReturnValue(false);
  const text = document.body.appendChild(document.createElement('main'));
  text.style.cssText = 'height: 200px; overflow: auto; overflow-anchor: none';
  const life = new AbortController();
  onTestFinished(() => {
    life.abort();
    text.remove();
  });
  const page = html`<div class="page"><p style="height: 300px"></p></div>`;
  // The bar sticks to the top edge, where the first block in sight is looked up. It never moves,
  // so it must not be taken for that block.
  const bar = html`<a style="position: sticky; top: 0; display: block">Contents</a>`;
  fill(text, html`<div class="book">${[bar, page, page, page]}</div>`);
  keepInSight(text, life.signal);
  const [above, , below] = text.querySelectorAll<HTMLElement>('p');
  below?.scrollIntoView();
  const place = () => Math.round(below?.getBoundingClientRect().top ?? 0);
  const before = place();
  await new Promise((done) => text.addEventListener('scroll', done, { once: true }));
  await pause(150); // until the text counts as being at rest
  // The page above grows by 600 px each time. The second growth follows soon after the first
  // correction: if that correction counted as scrolling by the user, the text would seem to be
  // moving for 100 ms and not be corrected.
  for (const height of ['900px', '1500px']) {
    above?.style.setProperty('height', height);
    await nextFrame();
    await pause(0); // the page has been drawn, but hasn't reported yet that it was scrolled
    expect(place()).toBe(before);
  }
});

test('an editor keeps its text in place when it takes the focus back from moves far below the cursor', async () => {
  fill(
    document.body,
    html`<button style="user-select: none; -webkit-user-select: none">Insert moves</button>
      <div contenteditable="true" style="height: 150px; overflow: auto">
        <h2>Title</h2><div contenteditable="false" tabindex="-1" style="height: 500px">Moves</div>
      </div>`,
  );
  const [button, text] = document.body.children as unknown as [HTMLElement, HTMLElement];
  focusInPlace(text);
  button.addEventListener('click', () => {
    getSelection()?.collapse(text.querySelector('h2'), 0);
    text.querySelector('div')?.focus({ preventScroll: true });
  });
  await userEvent.click(button);
  // The cursor is in the title, so a browser that scrolls to it on focus would change this number.
  text.scrollTop = 120;
  text.focus({ preventScroll: true });
  expect([document.activeElement, text.scrollTop]).toEqual([text, 120]);
});

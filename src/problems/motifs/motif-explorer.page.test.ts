/*
 * Runs the motif page in a browser: each test mounts the element through `open` and reads
 * headings, lists and boards back from the document. Loading the tables and adding the boards go
 * on after mounting, so most checks poll until the expected state is there. The tests share one
 * document, one address and one set of texts, which `afterEach` puts back in order.
 */
import '../../styles/app.css';
import './motif-explorer.ts';
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import type { PGNViewer } from '../../board/viewer/pgn-viewer.ts';
import { ENGLISH } from '../../foundation/i18n/catalogue.ts';
import { setLocaleData } from '../../foundation/i18n/translate.ts';
import { fill, html } from '../../foundation/markup.ts';
import { inNextTurn } from '../../foundation/util/next-turn.ts';
import { chunks } from '../../ui/chunks.ts';
import type { Motifs } from './motif-explorer.ts';

/**
 * The texts come in document order, so comparing two such lists also compares the order of the
 * motifs.
 */
const names = (selector: string) => [...document.querySelectorAll(selector)].map((node) => node.textContent);
const headings = () => names('.ov-motif-descriptions-holder :is(h4, h5)');
const TOP = '.ov-motif-contents > ul > li';

function open(type: string): Motifs {
  fill(document.body, html`<ov-motifs-new tag-types="${type}"></ov-motifs-new>`);
  return document.querySelector('ov-motifs-new') as Motifs;
}

// The hash has to go, because a page that is rendered later would jump to whatever the address
// still names. The blank address stands for the current one without its hash.
afterEach(() => {
  document.querySelector<Motifs>('ov-motifs-new')?.destroy();
  history.replaceState(null, '', ' ');
  setLocaleData(ENGLISH);
});

test('the page says when the motifs did not come, and fetches them again', async () => {
  const { plural_forms } = ENGLISH.locale_data.messages[''] as { plural_forms: string };
  // The motif texts can't be loaded for this language code, which makes the first attempt fail.
  setLocaleData({ domain: 'messages', locale_data: { messages: { '': { lang: 'xx_XX', plural_forms } } } });
  open('tactics');
  // Checked without polling: `render` writes this note before its first wait.
  expect(names('.ov-panel-note')).toEqual(['Loading...']);
  const retry = page.getByRole('button', { name: 'Try again' });
  await expect.element(retry).toBeVisible();
  // This must come before the click, because the retry loads the texts anew in the language that
  // is set by then.
  setLocaleData(ENGLISH);
  await retry.click();
  await expect.poll(() => names(`${TOP} > details > summary`)).toEqual(['Checkmate Motifs', 'Non-mate Motifs']);
});

test('each motif of the contents has its description, those below another one right after it', async () => {
  open('tactics');
  await expect.poll(headings).toContain('Skewer');
  const listed = names('.ov-motif-contents :is(a, span)');
  expect(listed).toEqual(headings());
  expect(listed.slice(listed.indexOf('X-Ray')).slice(0, 4)).toEqual([
    'X-Ray',
    'X-Ray Attack',
    'X-Ray Defense',
    'Zugzwang',
  ]);
  // Left out by the tables: one for its own sake, one with its folder.
  expect(listed).not.toContain('Fork by Knight');
  expect(listed).not.toContain('Underrated');
});

test('the page opens at the motif that its address names, whose boards come and stand as the solver sees them', async () => {
  chunks.set('analysis-board', async () => {});
  onTestFinished(() => void chunks.delete('analysis-board'));
  // Set before the page opens, since `render` looks at the hash once, after it has written the
  // descriptions.
  location.hash = '#Overprotection';
  open('positional');
  await expect.poll(headings).toHaveLength(61);
  const heading = page.getByRole('heading', { name: 'Overprotection' });
  await expect.element(heading).toBeInViewport();
  await expect.poll(() => document.querySelectorAll('pgn-viewer').length).toBe(60);
  // Checked again, because the boards that have arrived meanwhile could have pushed the heading
  // out of view.
  await expect.element(heading).toBeInViewport();

  location.hash = '#Defence';
  const viewer = document.querySelector<PGNViewer>('.ov-motif-description:has([name=Defence]) pgn-viewer');
  await expect.poll(() => viewer?.moveList?.textContent).toMatch(/c6.*Black protects/s);
  // The page has no place where an analysis board could open.
  expect(viewer?.querySelector('[data-button-name=forward]')).not.toBeNull();
  expect(viewer?.querySelector('[data-button-name=analyse]')).toBeNull();
  // It is Black's move, and not played yet.
  expect([viewer?.board.isFlipped(), viewer?.board.toFen()]).toEqual([true, expect.stringContaining(' b ')]);
});

test('a page that is closed while its boards come gets no more of them', async () => {
  const motifs = open('tactics');
  await new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      if (!motifs.querySelector('pgn-viewer')) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(motifs, { childList: true, subtree: true });
  });
  motifs.destroy();
  // A `_place` that went on would add another board in each of these turns, so a count of one
  // shows that it has stopped.
  for (let turn = 0; turn < 5; turn++) await new Promise<void>(inNextTurn);
  expect(motifs.querySelectorAll('pgn-viewer')).toHaveLength(1);
});

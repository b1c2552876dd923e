/*
 * Looks for accessibility faults by running axe-core inside the page and adding two checks of its
 * own, for small text in fields and for icon names open to translation. findFaults loads the
 * checker if needed, sends check into the page and puts the view's name before each line that
 * comes back. The page ends in the theme it started with.
 */
import { readFile } from 'node:fs/promises';
import type axe from 'axe-core';
import type { Page } from 'playwright';

/**
 * Runs the accessibility checker on a page, or on a part of it, in both themes. Returns a line for each faulty element.
 */
export async function findFaults(page: Page, view: string, part = 'html'): Promise<string[]> {
  if (!(await page.evaluate('"axe" in window')))
    await page.evaluate(await readFile('node_modules/axe-core/axe.min.js', 'utf8'));
  const faults = await page.evaluate(check, part);
  return faults.map((fault) => `${view}, ${fault}`);
}

/** Runs in the page. */
async function check(part: string): Promise<string[]> {
  // Stands inside the function because only the function's own source reaches the page; a constant
  // of the module would be undefined there.
  const FIELDS =
    'input:not([type=checkbox], [type=radio], [type=range], [type=file], [type=hidden]), textarea, select, [contenteditable=true]';
  const { axe: checker } = window as unknown as { axe: typeof axe };
  const { classList } = document.body;
  const faultsOf = async (options: axe.RunOptions) => {
    const theme = classList.contains('ov-theme-light') ? 'light' : 'dark';
    const { violations } = await checker.run(part, { resultTypes: ['violations'], ...options });
    return violations.flatMap(({ id, help, nodes }) =>
      nodes.map(({ target }) => `${theme}: ${target.join(' ')}: ${help} (${id})`),
    );
  };
  const changeTheme = () => {
    // Toggling both classes swaps the themes only if exactly one of them is set beforehand.
    classList.toggle('ov-theme-light');
    classList.toggle('ov-theme-dark');
    // Colours halfway through a transition would give wrong contrasts, so all running ones jump to
    // their end.
    for (const transition of document.getAnimations()) transition.finish();
  };
  const inOne = await faultsOf({});
  changeTheme();
  const inOther = await faultsOf({ runOnly: ['color-contrast', 'link-in-text-block'] }); // themes only change colours
  changeTheme();
  const fields = [...document.querySelectorAll(part)].flatMap((place) => [...place.querySelectorAll(FIELDS)]);
  const small = fields.filter((field) => Number.parseFloat(getComputedStyle(field).fontSize) < 16);
  const zoomed = small.map((field) => `${field.outerHTML}: iPhones zoom in on fields with text below 16 px`);
  // Icon fonts take their names as text. Elements with translate="no" are left out, as browsers
  // keep their text.
  const icons = [...document.querySelectorAll<HTMLElement>(`:is(${part}) .material-icons`)].filter(
    ({ translate }) => translate,
  );
  const words = icons.map((icon) => `${icon.outerHTML}: browsers that translate the page would show a word`);
  return [...inOne, ...inOther, ...zoomed, ...words];
}

/*
 * Checks panels that open and close, both as a user taps them and as code drives them. `open` puts
 * a panel on the page in place of the last one and gathers its events in `told`, where the tests
 * read them in order. What is remembered under a `persist-id` outlives the element, so a second
 * panel with the same id shows what was stored.
 */
import { beforeEach, expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import '../../styles/app.css';
import { fill, trusted } from '../../foundation/markup.ts';
import { Collapsible } from './collapsible.ts';

const page = document.createElement('main');
document.body.append(page);

/**
 * `told` is a flat list: an event adds its kind, whether it came from a tap, and whether it named
 * this very panel. A close by code thus gives 'shut', false, true.
 */
function open(attributes = ''): { panel: Collapsible; told: unknown[]; tap: () => Promise<void> } {
  fill(page, trusted(`<ov-collapsible label="Tags" ${attributes}>one <b>two</b> three</ov-collapsible>`));
  const panel = page.firstElementChild as Collapsible;
  const told: unknown[] = [];
  panel.on(
    'collapsible-expanded',
    ({ collapsible, fromTap }) => void told.push('open', fromTap, collapsible === panel),
  );
  panel.on('collapsible-collapsed', ({ collapsed, fromTap }) => void told.push('shut', fromTap, collapsed === panel));
  return { panel, told, tap: () => userEvent.click(panel.querySelector('.ov-collapse-icon') as Element) };
}

// A state remembered in one test would otherwise decide how a panel starts in the next.
beforeEach(() => localStorage.clear());

test('a panel keeps its content in order, and only a tap on the header is remembered', async () => {
  const { panel, told, tap } = open('start-open persist-id="tags"');
  expect(panel.querySelector('.ov-collapsible-body-inner')?.innerHTML).toBe('one <b>two</b> three');
  panel.expand();
  // The panel was open from the start, so expanding it is no news.
  expect(told).toEqual([]);
  panel.collapse();
  expect(told.splice(0)).toEqual(['shut', false, true]);
  expect(open('start-open persist-id="tags"').panel.isExpanded()).toBe(true);
  // The second panel has pushed the first off the page, and it must be back before it can be
  // tapped.
  page.replaceChildren(panel);
  await tap();
  await tap();
  expect(told).toEqual(['open', true, true, 'shut', true, true]);
  // The last tap shut the panel, and that memory beats `start-open`.
  expect(open('start-open persist-id="tags"').panel.isExpanded()).toBe(false);
});

test('what opens below the edge of the screen comes into sight', async () => {
  const { panel, tap } = open();
  // With a screen of 600 pixels and a closed panel of 48, the margin is 552: the header ends at
  // the lower edge or below it, and the content unfolds out of sight unless the panel scrolls.
  panel.style.marginTop = `${innerHeight - panel.offsetHeight}px`;
  await tap();
  expect(panel.getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight);
});

test('the button is named after the header, tells the state and works by keyboard', async () => {
  const { panel } = open();
  panel.setHeaderContent('Tags <b>(2)</b>');
  (screen.getByRole('button', { name: 'Tags (2)', expanded: false }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('button', { expanded: true })).toBeVisible();
  await expect.element(screen.getByText('two')).toBeVisible();
});

test('a link in the header neither opens nor closes the panel', async () => {
  const { panel, told } = open();
  panel.setHeaderContent('<a href="#seven">#7</a>');
  await screen.getByRole('link').click();
  expect(told).toEqual([]);
});

test('a panel is found from within; outside any there is one that does nothing', () => {
  const { panel } = open();
  expect(Collapsible.getParentCollapsible(panel.querySelector('b') as Element)).toBe(panel);
  // Nothing encloses `page`, so an inert object comes back. Its calls have no effect, and callers
  // need no check for null.
  const none = Collapsible.getParentCollapsible(page);
  none.expand();
  none.classList.add('x');
  expect([none.isExpanded(), none.classList.contains('x')]).toEqual([false, false]);
});

test('an element finds its panel as it sets itself up, also when both were built outside the page', () => {
  const found: unknown[] = [];
  customElements.define(
    'panel-content',
    class extends HTMLElement {
      connectedCallback(): void {
        found.push(Collapsible.getParentCollapsible(this));
      }
      disconnectedCallback(): void {}
    },
  );
  // The holder is filled while detached, so panel and content join the page in one step, the panel
  // first. The first entry of `found` counts, since the callback can run again when the element is
  // moved.
  const holder = document.createElement('div');
  fill(holder, trusted('<ov-collapsible><panel-content></panel-content></ov-collapsible>'));
  page.replaceChildren(holder);
  expect(found[0]).toBe(holder.firstElementChild);
});

import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../styles/app.css';
import './drawer.css';
import { SideMenu } from './side-menu.ts';

test('the arrows pass over an entry that shows only in another view', async () => {
  document.body.innerHTML = `<aside class="ov-side-menu"><nav>
    <a href="/">Home</a><a href="#" data-view="playing" hidden>Seek Formula</a><a href="/chess-tactics/">Tactics</a></nav></aside>`;
  new SideMenu(document.querySelector('aside') as HTMLElement).toggle();
  const focused = () => document.activeElement?.textContent;
  await expect.poll(focused).toBe('Home');
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Tactics');
});

test('what the browser sends for "Back" closes the drawer, wherever the focus is', async () => {
  document.body.innerHTML = '<aside class="ov-side-menu"><nav><a href="/">Home</a></nav></aside>';
  const menu = new SideMenu(document.querySelector('aside') as HTMLElement);
  menu.toggle();
  await expect.poll(() => document.activeElement?.tagName).toBe('A');
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}'); // on a computer this key stands for it
  expect(menu.isOpen).toBe(false);
});

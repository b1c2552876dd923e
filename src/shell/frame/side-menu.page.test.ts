import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../styles/app.css';
import './drawer.css';
import { SideMenu } from './side-menu.ts';

test('the drawer opens as a modal dialog, whose arrows pass over an entry that shows only in another view', async () => {
  document.body.innerHTML = `<div class="ov-side-menu"><nav>
    <a href="/">Home</a><a href="#" data-view="playing" hidden>Seek Formula</a><a href="/chess-tactics/">Tactics</a></nav></div>`;
  const dialog = page.getByRole('dialog', { name: 'Menu' });
  const menu = new SideMenu(document.querySelector('.ov-side-menu') as HTMLElement);
  expect(dialog.query()).toBeNull();
  menu.toggle();
  await expect.element(dialog).toHaveAttribute('aria-modal', 'true');
  const focused = () => document.activeElement?.textContent;
  await expect.poll(focused).toBe('Home');
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Tactics');
});

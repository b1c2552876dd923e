import { expect, test, vi } from 'vitest';
import { fill, trusted } from '../../foundation/markup.ts';
import type { SelectElement } from '../../ui/controls/select.ts';
import { NotifyContainer } from './notify-container.ts';

test('a notification can ask with a select, whose choice goes to its action', async () => {
  fill(document.body, trusted('<ov-notify></ov-notify>'));
  const action = vi.fn();
  const choices = ['1', '2'].map((value) => ({ value, label: value }));
  NotifyContainer.create({ buttons: [{ label: 'Rest', name: 'rest', choices, action }] });
  const select = document.querySelector('notify-panel ov-select') as SelectElement;
  await expect.poll(() => select.textContent).toContain('1');
  select.value = '2';
  expect(action.mock.calls).toMatchObject([[{ select: true, value: '2', name: 'rest', button: { label: 'Rest' } }]]);
});

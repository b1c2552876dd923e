/*
 * Opens the settings panel of the opening trainer in a real page and checks which values it shows,
 * which it passes to `setPreference`, and what notice follows. The preference call is a mock, so
 * nothing is stored.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { preferences } from '../../shell/preferences/preferences.ts';
import type { TrainerConfig } from '../trainer/config.ts';
import { showRepertoireSettingsPanel } from './settings-form.ts';

const stored = vi.spyOn(preferences, 'setPreference');
let panel: HTMLElement;

beforeEach(() => {
  // Each save reports that a reload is required, which the last notice of the first test depends
  // on.
  stored.mockReset().mockResolvedValue({ preferenceName: '', preferenceValue: '', requiresReload: true });
  panel?.remove();
  panel = document.createElement('div');
  document.body.append(panel);
});

const open = (conf: TrainerConfig) => showRepertoireSettingsPanel(panel, conf);
const field = (name: string) => panel.querySelector(`input[name="${name}"]`) as HTMLInputElement;
const openTab = (name: string) => userEvent.click(panel.querySelector(`[data-tabname=${name}]`) as Element);

test('each change is stored at once, and minutes in milliseconds', async () => {
  // The interval of 30,000 milliseconds shows as 0.5 minutes, and the percentage of -1 as 0.
  open({ opening_initial_mistake_interval: 30_000, opening_fuzz_percentage: -1, opening_learning_mode: 'inorder' });
  await userEvent.click(panel.querySelector('input[value=lastseen]') as Element);
  await userEvent.click(panel.querySelector('[name=opening_pause_end_of_line]') as Element);
  await openTab('spacedRepetitionSettings');
  expect([field('opening_initial_mistake_interval').value, field('opening_fuzz_percentage').value]).toEqual([
    '0.5',
    '0',
  ]);
  // Tab leaves the field, as a user would after typing.
  const type = async (name: string, text: string) => {
    await userEvent.fill(field(name), text);
    await userEvent.tab();
  };
  // A decimal comma is accepted: 1,5 minutes are 90,000 milliseconds. Neither `soon` nor the −3
  // below, written with a true minus sign, may lead to a call.
  await type('opening_initial_mistake_interval', '1,5');
  await type('opening_max_days_into_future', '7');
  await type('opening_preview_correct_interval', 'soon');
  await type('opening_max_days_into_future', '−3');
  expect(stored.mock.calls).toEqual([
    ['opening_learning_mode', 'lastseen'],
    ['opening_pause_end_of_line', true],
    ['opening_initial_mistake_interval', 90_000],
    ['opening_max_days_into_future', '7'],
  ]);
  const notice = () => document.querySelector('.ov-snackbar__label')?.textContent;
  await expect.poll(notice).toMatch('Please enter a number');
  await type('opening_max_days_into_future', '8');
  await expect.poll(notice).toMatch('Setting saved, requires page reload');
});

// With `soex` the form has one more priority, four instead of three, and ends with a field for the
// explorer's threshold.
test.each([
  [false, 3, 'opening_eval_output_style'],
  [true, 4, 'opening_opex_ignore_threshold'],
])('statistics of the explorer: %s', (soex, priorities, last) => {
  open({ soex });
  expect(panel.querySelectorAll('[name=opening_learning_priority_method]')).toHaveLength(priorities);
  expect([...panel.querySelectorAll('input')].at(-1)?.name).toBe(last);
});

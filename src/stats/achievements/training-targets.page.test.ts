/*
 * Mounts the two elements that list training targets in a real page, with a scripted socket for
 * the students and a stubbed `fetch` for the targets. In the first test the socket names the
 * students, a POST loads the targets of the one who qualifies, and a deletion sends a DELETE and
 * then the same POST again. The second test lets the request fail and waits for the event that
 * reports the targets as shown.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { fill, html } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { TARGETS_SHOWN } from './training-targets-list.ts';
import './training-targets-student-list.ts';
import type { TrainingTargetsStudentList } from './training-targets-student-list.ts';

const TARGET = { target_id: 4, date_end: '2026-12-31T12:00', sub_domain: -1, minimum_value: 0 };
/**
 * The tags in the first description have to appear as plain text in the row. The first target has
 * no `current_value` and its bar is expected at 0; the second brings 50.
 */
const TARGETS = [
  { ...TARGET, description: '<b>Fifty</b>', training_type: 0, target_type: 0, target_value: 50, repeats: true },
  {
    ...{ ...TARGET, target_id: 5, description: 'Better', training_type: 2, target_type: 2, sub_domain: -4 },
    ...{ minimum_value: 1500, target_value: 1600, current_value: 50, last_achieved_value: 1550, repeats: false },
  },
];

test('a coach sees and deletes the targets of his students, and the panel hears of each change', async () => {
  const targets = [...TARGETS];
  const requests = vi.fn();
  const server = new ScriptedSocket();
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    requests(method, new URL(address, location.href).pathname, body);
    // Drops the first target whatever id the address names, which fits because the test deletes
    // the first row, id 4.
    if (method === 'DELETE') targets.shift();
    return new Response(JSON.stringify({ result: { targets } }));
  });
  fill(document.body, html`<training-targets-student-list></training-targets-student-list>`);
  const list = document.querySelector('training-targets-student-list') as TrainingTargetsStudentList;
  const changed = vi.fn();
  list.on('elementChanged', changed);
  await expect.poll(() => server.sent('get-student-list')).toHaveLength(1);
  const student = { student_id: 7, student_name: 'anna', max_target_id: 5, confirm_state: 1 };
  // Neither of these may lead to a request: one has `confirm_state` 0, the other no
  // `max_target_id`. The exact list of requests at the end would show an extra POST.
  const others = [
    { ...student, student_name: 'bert', confirm_state: 0 },
    { ...student, max_target_id: null },
  ];
  server.answer('get-student-list', { data: [student, ...others] });

  // A bar has no text to compare, so its value stands for the cell. `??` keeps a value of 0, where
  // `||` would fall back to the text.
  const rows = () =>
    [...list.querySelectorAll('tbody tr')].map((row) =>
      [...row.children].map((cell) => cell.querySelector('progress')?.value ?? cell.textContent.trim()),
    );
  const better = ['Better', '2026-12-31 12:00', 'Games', 'Rating', 'Non-Corresp.', 50, '1550', 'Delete'];
  await expect
    .poll(rows)
    .toEqual([['<b>Fifty</b>', '2026-12-31 12:00 repeat', 'Tactics', 'Number', 'Any', 0, '', 'Delete'], better]);
  expect(changed).toHaveBeenCalledTimes(2);
  await page.getByRole('button', { name: 'Delete' }).first().click();
  await expect.poll(rows).toEqual([better]);
  expect(changed).toHaveBeenCalledTimes(3);
  const load = ['POST', '/api/training_targets', 'userId=7'];
  expect(requests.mock.calls).toEqual([load, ['DELETE', '/api/training_targets/4', undefined], load]);
  list.destroy();
});

test('the panel also makes room for the message that targets could not be loaded', async () => {
  vi.stubGlobal('fetch', async () => new Response('', { status: 502 }));
  // Listens before the element exists; an event sent earlier would be missed, and the wait would
  // never end.
  const shown = new Promise((done) => document.body.addEventListener(TARGETS_SHOWN, done, { once: true }));
  fill(document.body, html`<training-targets-list userId="7"></training-targets-list>`);
  await shown;
  expect(document.querySelector('[role=alert]')?.textContent).toBe('Error loading results');
});

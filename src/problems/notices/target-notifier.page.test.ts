/*
 * Runs the notifier element in a page and checks what the user sees and what goes to the service.
 * A test inserts the element through `open`, feeds it messages with `server.tell`, and then reads
 * the list with `entries` or watches the notice queue through a spy. The socket, the request log
 * and the stub for `fetch` are renewed before each test, so call counts start at zero. The last
 * table checks the wording of dates without an element.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import './notifiers.ts';
import { fill, html } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { notices } from './notice-queue.ts';
import { calendarText } from './target-entry.ts';
import type { TrainingTargetsProgressNotifier } from './target-notifier.ts';

const TARGET = {
  targetId: 3,
  targetDescription: 'Solve <b>fifty</b>',
  currentValue: 30,
  targetValue: 50,
  minimumValue: 0,
  repeats: false,
  trainingType: 'tactics',
  requestStatusOnly: false,
};
let server: ScriptedSocket;
const place = document.body.appendChild(document.createElement('div'));
const requests = vi.fn();

/** Places the element as a hosting page does. */
function open(attributes: Record<string, string>): Element {
  const written = Object.entries(attributes).map(([name, value]) => html` ${name}="${value}"`);
  fill(place, html`<training-targets-progress-notifier userId="5"${written}></training-targets-progress-notifier>`);
  const element = place.firstElementChild as TrainingTargetsProgressNotifier;
  // Taking the element out of the page doesn't end its subscriptions. That takes `destroy`, which
  // runs here even if the test fails.
  onTestFinished(() => element.destroy());
  return element;
}
/**
 * Gives the state class, the text and the bar's value of each entry. A heading without a state has
 * just a space after its first class, so its state reads as ''.
 */
const entries = (element: Element) =>
  [...element.querySelectorAll('.ov-progress-heading')].map((entry) => [
    entry.className.split(' ')[1],
    entry.textContent.replace(/\s+/g, ' ').trim(),
    entry.querySelector('progress')?.value,
  ]);

beforeEach(() => {
  server = new ScriptedSocket();
  requests.mockClear();
  vi.stubGlobal('fetch', async (address: string, { body }: { body: string }) => {
    requests(address, JSON.parse(body));
    return new Response('{"numberTargets":1}');
  });
});
afterEach(() => place.replaceChildren());

test('the list holds one entry for each target of its training, and asks for all after each connection', async () => {
  const list = open({ trainingType: 'tactics' });
  const request = {
    eventName: 'target-status-request',
    data: { fields: { userId: 5 }, trainingType: 0, subType: -1 },
  };
  expect(requests.mock.calls).toEqual([['/api/training_targets_status', request]]);
  server.connect();
  expect(requests).toHaveBeenCalledTimes(2);
  server.tell('target-progress', TARGET);
  server.tell('target-progress', { ...TARGET, targetId: 4, trainingType: 'endgames' });
  expect(entries(list)).toEqual([['ov-progress-ongoing', 'Solve <b>fifty</b>: 30/50', 60]]);
  // A reset has no state, hence the empty class below. Id 5 is new, so its entry goes to the end,
  // while the completed target 3 replaces its own entry and stays first.
  server.tell('target-period-reset', { ...TARGET, targetId: 5, minimumValue: 20 });
  server.tell('target-complete', { ...TARGET, currentValue: 50, completedDue: '2020-01-05T12:00:00' });
  expect(entries(list)).toEqual([
    ['ov-progress-complete', 'Solve <b>fifty</b>: 50/50 Finished 2020-1-5', 100],
    ['', 'Solve <b>fifty</b>: 30/50', 100],
  ]);
  // Id 3 was reported before, so a mere status about it is dropped, whatever it says.
  server.tell('target-missed-deadline', { ...TARGET, currentValue: 1, requestStatusOnly: true });
  expect(entries(list)).toHaveLength(2);
  expect(entries(list)[0]?.[0]).toBe('ov-progress-complete');
});

test('an id that is no number finds its own entry again', () => {
  const list = open({ trainingType: 'tactics' });
  // Unescaped, the quote and the bracket would break the selector that looks for the entry. The
  // second message must replace the first: 2 of 50 is 4 percent.
  for (const currentValue of [1, 2]) server.tell('target-progress', { ...TARGET, targetId: '3"], *', currentValue });
  expect(entries(list)).toEqual([['ov-progress-ongoing', 'Solve <b>fifty</b>: 2/50', 4]]);
});

test('as notices, a mere status shows once, and news each time', () => {
  open({ notificationType: 'ephemeral' });
  const add = vi.spyOn(notices, 'add').mockReturnValue();
  const types = () => add.mock.calls.map(([{ type, seconds }]) => `${type} ${seconds}`);
  server.tell('target-missed-deadline', { ...TARGET, requestStatusOnly: true });
  server.tell('target-missed-deadline', { ...TARGET, requestStatusOnly: true });
  expect(types()).toEqual(['error 10']);
  // These aren't mere statuses, so they show although id 3 is known by now.
  server.tell('target-complete', TARGET);
  server.tell('target-progress', TARGET);
  expect(types()).toEqual(['error 10', 'success 10', 'progress 10']);
});

test.each([
  [-7, '2026-3-4'],
  [-6, 'last Thursday at 3:05 PM'],
  [-1, 'Yesterday at 3:05 PM'],
  [0, 'Today at 3:05 PM'],
  [1, 'Tomorrow at 3:05 PM'],
  [6, 'Tuesday at 3:05 PM'],
  [7, '2026-3-18'],
])('%i days from now is "%s"', (days, text) => {
  // At ten to midnight, 3:05 PM tomorrow is only some 15 hours off. It still counts as one day,
  // since days are counted between midnights.
  const now = new Date(2026, 2, 11, 23, 50);
  expect(calendarText(new Date(2026, 2, 11 + days, 15, 5), now).replace(/\s/g, ' ')).toBe(text);
});

/*
 * Drives the whole dashboard in a real page, from the request for its specification to the places,
 * focus and renewal of its panels. `open` mounts it, answers that request with three text panels
 * for each named view and returns the element; the first test does this by hand, because it looks
 * at the time before the reply. Tests then switch views, press keys or change sizes, and read the
 * result from the page. Each destroys its dashboard at the end.
 */
import '../../styles/app.css';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fill } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { nextFrame } from '../../foundation/page/test-frame.ts';
import '../panels/html-panel.ts';
import { StatsPanel } from '../panels/stats-panel.ts';
import { Arrangement } from './arrangement.ts';
import './dashboard.ts';
import { Stats } from './dashboard.ts';

const REQUEST = 'get-stats-spec';
const NOTHING = { problemSets: [], endgameTypes: [], tags: [], openingNames: [], books: [], allowSaving: true };

test.each([
  [
    'no panels',
    { ...NOTHING, statsSpec: { availablePanels: [], currentViews: { views: [] } } },
    'No stats panels configured yet.',
  ],
  ['a failure', { errorResult: 'busy' }, 'Error loading results'],
])(
  'a view that is opened early is loading, and takes no panels, until the service tells of %s',
  async (_, reply, text) => {
    const server = new ScriptedSocket();
    fill(document.body, Stats.create({ pageUsername: 'anna' }));
    const stats = document.querySelector('ov-stats') as Stats;
    await expect.poll(() => server.sent(REQUEST)).toHaveLength(1);
    const shown = () => stats.querySelector<HTMLElement>('.ov-stats-content-tactics')?.textContent;
    // Chosen before the reply, so there is nothing to show yet and the button for new panels has
    // to be off.
    stats.setView('tactics');
    const isAdderOff = () => stats.querySelector<HTMLButtonElement>('.ov-stats-add-new-panel-button button')?.disabled;
    expect([shown(), isAdderOff()]).toEqual(['Loading...', true]);
    server.answer(REQUEST, reply);
    // A timer runs after the promises that are already settled, which gives the dashboard time to
    // take in the reply.
    await new Promise((done) => setTimeout(done));
    stats.setView('tactics');
    // After a failure the button stays off; a reply without panels turns it on.
    expect([shown(), isAdderOff()]).toEqual([text, 'errorResult' in reply]);
    stats.destroy();
  },
);

/** Opens a dashboard with three panels in each of these views. */
async function open(...viewNames: string[]): Promise<Stats> {
  const server = new ScriptedSocket();
  fill(document.body, Stats.create({ pageUsername: 'anna' }));
  const stats = document.querySelector('ov-stats') as Stats;
  await expect.poll(() => server.sent(REQUEST)).toHaveLength(1);
  const panel = { panelId: 'text', panelGroup: '', panelName: 'HtmlStatsPanel', html: 'Hello' };
  // Ids join view and letter, such as "homea", and stay distinct across views, while `baseId`
  // points all of them to the one available panel.
  const panels = (name: string) => ['a', 'b', 'c'].map((id) => ({ id: name + id, baseId: 'text' }));
  const views = viewNames.map((viewName) => ({ viewName, panels: panels(viewName) }));
  server.answer(REQUEST, { ...NOTHING, statsSpec: { availablePanels: [panel], currentViews: { views } } });
  await new Promise((done) => setTimeout(done));
  return stats;
}

test('the panels of a view have their places before they are seen, and keep them while another view is shown', async () => {
  const stats = await open('home', 'tactics');
  const panels = () => [...stats.querySelectorAll<HTMLElement>('.ov-stats-content-home > *')];
  const places = () => panels().map(({ style }) => style.transform);
  stats.setView('home');
  // Read in the same turn as `setView`, so the places must be set before anything is painted.
  // Three different transforms mean that no two panels share a place.
  expect(new Set(places()).size).toBe(3);
  await expect.poll(() => panels().every(({ textContent }) => textContent.includes('Hello'))).toBe(true);
  for (let frames = 0; frames < 3; frames++) await nextFrame(); // their sizes are final
  const last = places();
  stats.setView('tactics');
  // A layout computed from the sizes of hidden panels would put them all on top of each other, so
  // the places must stay as they were.
  for (let frames = 0; frames < 3; frames++) await nextFrame(); // they have no sizes now
  expect(places()).toEqual(last);
  stats.destroy();
});

test('the keyboard goes on in the view that was chosen, and at a new panel, which comes first', async () => {
  const stats = await open('home', 'tactics');
  stats.setView('home');
  stats.querySelector<HTMLElement>('.ov-stats-link-tactics')?.focus();
  stats.setView('tactics');
  expect(document.activeElement?.ariaLabel).toBe('Tactics');
  stats.addNewPanel();
  await page.getByRole('treeitem').click();
  await page.getByRole('treeitem').nth(1).click();
  // If the focus were outside the view, this would be undefined, which is not null, and the test
  // would fail.
  expect(document.activeElement?.closest('.ov-stats-content-tactics > *')?.previousSibling).toBeNull();
  stats.destroy();
});

test('the keyboard arranges the panels by their menus, and goes on at the one that it has moved', async () => {
  // The spy lets the real `save` run and records the object it was called on, from which the new
  // order is read below.
  const saved = vi.spyOn(Arrangement.prototype, 'save');
  const stats = await open('home');
  stats.setView('home');
  stats.querySelector<HTMLElement>('#homec button')?.focus();
  await userEvent.keyboard('{Enter}j{Enter}');
  const panel = document.activeElement?.closest<HTMLElement>('.ov-stats-panel');
  // The order is checked twice: here in the page, where the third panel has become the first, and
  // below in the arrangement that was saved.
  expect([panel?.id, panel?.previousSibling]).toEqual(['homec', null]);
  const { views } = saved.mock.contexts[0] as Arrangement;
  expect(views[0]?.panels.map(({ id }) => id)).toEqual(['homec', 'homea', 'homeb']);
  stats.destroy();
});

test('a panel that grows moves the others away', async () => {
  const stats = await open('home');
  stats.setView('home');
  const [first, second] = stats.querySelectorAll<HTMLElement>('.ov-stats-panel') as Iterable<HTMLElement>;
  await expect.poll(() => first?.textContent).toContain('Hello');
  // The growth has to arrive as a change after the first report, or it would be taken for the
  // initial size.
  for (let turns = 0; turns < 2; turns++) await new Promise((done) => setTimeout(done)); // it reports its first size
  (first as HTMLElement).style.height = '700px';
  // Negative as long as the first panel overlaps the second.
  const gap = () => Number(second?.getBoundingClientRect().top) - Number(first?.getBoundingClientRect().bottom);
  await expect.poll(gap).toBeGreaterThanOrEqual(0);
  stats.destroy();
});

test('a view stands where the user has left it, and a new one at its beginning', async () => {
  const stats = await open('home', 'tactics');
  const scroller = stats.querySelector('.ov-stats-content-containers') as HTMLElement;
  // Makes the content higher than its scroller; otherwise `scrollTop` would stay at 0.
  scroller.style.height = '100px';
  stats.setView('home');
  scroller.scrollTop = 30;
  // The order matters: leaving for "tactics" must start at 0, and the return to "home" must
  // restore 30.
  const places = ['tactics', 'home'].map((view) => {
    stats.setView(view);
    return scroller.scrollTop;
  });
  expect(places).toEqual([0, 30]);
  stats.destroy();
});

// Months count from 0, so the page is hidden on 5 March at 11:00 and seen again either 20 hours or
// one hour later.
test.each([
  ['overnight', new Date(2026, 2, 6, 7)],
  ['for an hour', new Date(2026, 2, 5, 12)],
])('the panels of a page that was out of sight %s load the new figures when it is seen again', async (_, later) => {
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 11), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const stats = await open('home');
  stats.setView('home');
  // Replacing the method on the prototype also reaches the panels that already exist.
  const renew = vi.spyOn(StatsPanel.prototype, 'renew');
  const shown = () => void document.dispatchEvent(new Event('visibilitychange'));
  shown();
  // The page was not hidden before this event, so there is nothing to catch up on.
  expect(renew).not.toHaveBeenCalled();
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  shown();
  vi.setSystemTime(later);
  // Must come before the last event, which would otherwise find the page still hidden.
  hidden.mockRestore();
  shown();
  await expect.poll(() => renew.mock.calls.length).toBe(3); // once for each panel
  stats.destroy();
});

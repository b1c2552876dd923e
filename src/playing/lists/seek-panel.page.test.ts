import './seek-panel.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import '../../styles/app.css';
import { EventAggregator } from '../../foundation/events.ts';
import { LongPressEvent } from '../../foundation/input/long-press.ts';
import { TapEvent } from '../../foundation/input/tap.ts';
import { fill, trusted } from '../../foundation/markup.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import type { Playing } from '../playing.ts';
import type { Seek, XmppEvents } from '../xmpp/events.ts';
import type { XmppComms } from '../xmpp/xmpp-comms.ts';
import { type PlayingSeekFilter, seekFilter } from './seek-filter.ts';
import type { PlayingSeekPanel } from './seek-panel.ts';

/**
 * Builds a complete challenge from a player's name. `change` is spread last, so it wins over the
 * defaults. The id comes from the name, so two challenges of one player share an id unless
 * `change` sets another.
 */
const seek = (from: string, change: Partial<Seek> = {}): Seek => ({
  ...{ seekId: `${from}@localhost/1`, from: `${from}@localhost`, timeControl: { start: 300, inc: 0, max: 0 } },
  ...{ rated: true, from_rating: 1500, from_rating_rd: 80, min_rating: 0, max_rating: 3500, my_rating: 1500 },
  ...{ seek_pos: null, direct: null, colour: -1, extra: {} },
  ...change,
});

/** A service that accepts every subscription. */
class Service extends EventAggregator<XmppEvents> {
  /**
   * Calls `done` at once, so code that waits for the cancellation goes on without a server.
   */
  cancelSeeksSubscription = (_id?: string, done = () => {}) => done();
  subscribeSeeks = () => {};
}

let service: Service;
let panel: PlayingSeekPanel;
/**
 * What the panel asked of `playing`, in order, as in "accept bob@localhost".
 */
let acts: string[];
let isConnected: boolean;
beforeEach(() => {
  localStorage.clear();
  service = new Service();
  acts = [];
  isConnected = true;
  // Has just these six methods. The casts below hide that from the type checker, so a call to
  // another method would fail only when the test runs.
  const playing = {
    getUsername: () => 'ann',
    isGuest: () => false,
    // 0 is the choice "Never" of this setting, so an ordinary tap acts without a question.
    getConfig: () => ({ playing_confirm_seek_clicks: 0 }),
    // Reads the variable at each call, so a test can cut the connection halfway.
    checkConnected: () => isConnected,
    acceptSeek: ({ from }: Seek) => acts.push(`accept ${from}`),
    cancelSeek: ({ from }: Seek) => acts.push(`cancel ${from}`),
  };
  fill(document.body, trusted('<main class="ov-main"><playing-seek-panel></playing-seek-panel></main>'));
  // The cast holds because the bare import at the top defines the element. The type import is
  // erased and would leave an element without `setXMPP`.
  panel = document.querySelector('playing-seek-panel') as PlayingSeekPanel;
  panel.setXMPP(service as unknown as XmppComms, playing as unknown as Playing);
  panel.makeActiveView();
});

const rows = () => [...panel.querySelectorAll('.ov-dt-row')];

/**
 * Does nothing if no element matches, so a test has to wait for the rows first.
 */
function tap(selector: string): void {
  panel.querySelector(selector)?.dispatchEvent(new TapEvent(new MouseEvent('pointerup', { bubbles: true })));
}
const nameOf = (player: string) => `[data-playing-username="${player}"]`;
const timeOf = (player: string) => `tr:has(${nameOf(player)}) [data-column=init_time]`;

test('a tap accepts a challenge or withdraws one’s own; without a connection it does neither', async () => {
  service.fire('xmppcomms:seeksCreated', { seeks: [seek('bob'), seek('ann')] });
  await expect.poll(rows).toHaveLength(2);
  tap(timeOf('ann'));
  tap(timeOf('bob'));
  await expect.poll(() => acts).toEqual(['cancel ann@localhost', 'accept bob@localhost']);
  isConnected = false;
  // The user is ann, so this would withdraw her challenge again if there were a connection. The
  // two entries from before must stay the only ones.
  tap(timeOf('ann'));
  expect(acts).toHaveLength(2);
});

test('a tap beside the open form for a challenge accepts no other one without asking', async () => {
  // The difference from the first test: with this element in the page, the tap leads to a question
  // although the setting is 0.
  document.body.append(document.createElement('playing-challenge-panel'));
  service.fire('xmppcomms:seeksCreated', { seeks: [seek('bob')] });
  await expect.poll(rows).toHaveLength(1);
  tap(timeOf('bob'));
  await expect.poll(() => document.querySelector('ov-dialog')?.textContent).toContain('Confirm challenge acceptance');
  expect(acts).toEqual([]);
});

test('a tap on a name is for the challenge, and opens no user menu', async () => {
  const opened = vi.fn();
  document.body.addEventListener('tap', opened);
  onTestFinished(() => document.body.removeEventListener('tap', opened));
  service.fire('xmppcomms:seeksCreated', { seeks: [seek('bob'), seek('ann')] });
  await expect.poll(rows).toHaveLength(2);
  tap(nameOf('ann'));
  tap(nameOf('bob'));
  await expect.poll(() => acts).toEqual(['cancel ann@localhost', 'accept bob@localhost']);
  expect(opened).not.toHaveBeenCalled();
});

test('holding the icon of a start position accepts nothing', async () => {
  service.fire('xmppcomms:seeksCreated', { seeks: [seek('bob', { seek_pos: '4k3/8/8/8/8/8/8/4K3 w - - 0 1' })] });
  await expect.poll(rows).toHaveLength(1);
  const press = new PointerEvent('pointerdown', { bubbles: true, cancelable: true });
  // `dispatchEvent` returns false only if a listener has called `preventDefault`. A missing icon
  // would give undefined, so the check also proves that the icon is there.
  const isTap = panel.querySelector('.ov-playing-has-position')?.dispatchEvent(new LongPressEvent(press));
  expect(isTap).toBe(false);
});

test('a challenge to the player alone can be refused where he takes it up', async () => {
  // 259,200 seconds are three days for each move, with no time at the start.
  const days = { start: 0, inc: 259_200, max: 259_200 };
  service.fire('xmppcomms:seekCreated', { seek: seek('bob', { direct: 'ann', timeControl: days }) });
  await expect.poll(rows).toHaveLength(1);
  tap(timeOf('bob'));
  const dialog = () => document.querySelector<DialogElement>('ov-dialog');
  await expect.poll(dialog).not.toBeNull();
  // Found by its label, because the test doesn't know the id that `triggerButton` takes.
  const reject = [...(dialog()?.querySelectorAll('ov-button') ?? [])].find((one) =>
    one.textContent?.includes('Reject'),
  );
  dialog()?.triggerButton(reject?.id ?? '');
  expect([acts, dialog()?.closed]).toEqual([['cancel bob@localhost'], true]);
});

test('whatever others write in a challenge stays a text', async () => {
  // The first two characters would end an attribute and its tag if the text went into markup
  // unescaped, and the image would become an element.
  const evil = '"><img src=x onerror="document.title=1">';
  const seeks = [
    seek(evil, { seek_pos: evil, direct: 'ann', extra: { rematch: evil } }),
    seek('bob', { seek_pos: evil }),
  ];
  service.fire('xmppcomms:seeksCreated', { seeks });
  await expect.poll(rows).toHaveLength(2);
  // The text is no valid position either, so no board or icon for one may appear.
  expect(panel.querySelectorAll('img, fen-board, .ov-seek-position-holder')).toHaveLength(0);
  expect(rows()[0]?.textContent).toContain(evil);
});

test('the filter hides the challenges of computer players only on request, and guests keep that choice', () => {
  fill(document.body, trusted('<playing-seek-filter></playing-seek-filter>'));
  const filter = document.querySelector('playing-seek-filter') as PlayingSeekFilter;
  const choice = filter.querySelector<HTMLInputElement>('[name=bot_seeks]');
  expect(choice?.checked).toBe(true);
  choice?.click();
  expect([filter.getFilters(), seekFilter.get()]).toMatchObject([{ bot_seeks: false }, { bot_seeks: false }]);
  // Turns the choice back on before the filter learns that the user is a guest, for whom the
  // checkbox is out of sight.
  choice?.click();
  filter.setPlaying({ isGuest: () => true } as Playing);
  expect(filter.querySelector('[name=bot_seeks]')?.checkVisibility()).toBe(false);
  expect(filter.getFilters()).toMatchObject({ rated: 'any', bot_seeks: true });
});

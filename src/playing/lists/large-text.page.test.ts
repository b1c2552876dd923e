/*
 * Checks at the width of a phone that three lists stay readable when the text is enlarged. Each
 * case sets the root font size, puts one list into the page, gives it a single row and then
 * measures boxes. The name must fit its cell, cells and heading buttons must not overlap, and the
 * page must not become wider than the viewport.
 */
import './all-games-list.ts';
import './friends-list.ts';
import './seek-list.ts';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../styles/app.css';
import { EventAggregator } from '../../foundation/events.ts';
import { fill, trusted } from '../../foundation/markup.ts';
import type { GameState } from '../model/game-state.ts';
import type { Playing } from '../playing.ts';
import type { Friend, Seek, XmppEvents } from '../xmpp/events.ts';
import type { PlayingAllGamesList } from './all-games-list.ts';
import type { PlayingFriendsList } from './friends-list.ts';
import type { PlayingSeekList } from './seek-list.ts';

type List = PlayingAllGamesList | PlayingFriendsList | PlayingSeekList;

const NAME = 'rosalind';
const timeControl = { start: 300, inc: 3, max: 0 };
const ratings = { white_rating: 1500, black_rating: 1500 };
const friend = { jid: `${NAME}@localhost`, name: NAME, subscription: 'both', ask: null } as Friend;
const game = { ...ratings, name: 'g', white: NAME, black: 'ann', timeControl, stateType: 'playing' } as GameState;
const seek = { from: `${NAME}@localhost`, from_rating: 1500, timeControl, rated: true, colour: -1 } as Seek;

/**
 * Each entry gives its list one row: friends and games by events on the service, a seek by a
 * direct call. The data have the same long name in each, so one test can measure them all.
 */
const lists: [tag: string, fillList: (list: List, service: EventAggregator<XmppEvents>) => void][] = [
  [
    'playing-friends-list',
    (_, service) => {
      service.fire('xmppcomms:friends', { friends: [friend] });
      service.fire('xmppcomms:friendOnline', { from: `${friend.jid}/phone` });
    },
  ],
  [
    'playing-all-games-list',
    (list, service) => {
      (list as PlayingAllGamesList).makeActiveView();
      service.fire('xmppcomms:gameState', { games: [game], ourGames: false, isGameRoomState: false });
    },
  ],
  ['playing-seek-list', (list) => (list as PlayingSeekList).seeksCreated([seek])],
];

// Three lists at four sizes make 12 tests.
test.each(lists.flatMap(([tag, fillList]) => [100, 130, 150, 200].map((percent) => ({ tag, fillList, percent }))))(
  'with text of $percent %, a $tag shows the whole name, and nothing covers anything else',
  async ({ tag, fillList, percent }) => {
    await page.viewport(390, 844);
    document.documentElement.style.fontSize = `${percent}%`;
    // The root element outlives the test, so its style has to go even when an expectation fails.
    onTestFinished(() => document.documentElement.removeAttribute('style'));
    const service = Object.assign(new EventAggregator<XmppEvents>(), {
      subscribeGames: () => {},
      cancelGamesSubscription: () => {},
    });
    fill(document.body, trusted(`<main class="ov-main"><${tag}></${tag}></main>`));
    const list = document.querySelector(tag) as List;
    // This has to come before fillList, because the list gets the service only here and can't hear
    // what was fired on it earlier.
    list.setPlaying({ getXMPP: () => service, getUsername: () => NAME, isGuest: () => false } as unknown as Playing);
    fillList(list, service);
    await expect.poll(() => list.querySelector('.ov-dt-row')).not.toBeNull();
    const name = list.querySelector('.ov-dt-row td') as HTMLElement;
    // If the text were wider than its cell, scrollWidth would exceed clientWidth.
    expect(name.scrollWidth).toBeLessThanOrEqual(name.clientWidth);
    for (const cells of ['th > button', 'td']) expect(overlaps(list, cells)).toEqual([]);
    // A long filter text without spaces tries to push the heading beyond the edge of the page. A
    // list that has no such panel stays as it is.
    list.querySelector('.ov-datatable-heading-panel')?.append('Bullet,Blitz,Rapid,Long,Corresp.:1200-1800,Rated');
    expect(document.querySelector('main')?.scrollWidth).toBe(390); // the filter's button stays in sight
    // The selector finds a cell only in a seek table. Up to 130 % the time has to stand to the
    // right of the name; with larger text its place is left open.
    const time = list.querySelector('.ov-seek-table td[data-column=init_time]');
    if (time && percent <= 130)
      expect(time.getBoundingClientRect().left).toBeGreaterThan(name.getBoundingClientRect().right);
  },
);

/** The pairs of elements that cover each other. */
function overlaps(list: Element, selector: string): string[] {
  const boxes = [...list.querySelectorAll(selector)].map((element) => ({
    text: element.textContent,
    box: element.getBoundingClientRect(),
  }));
  // Compares each pair once, as the slice leaves out the element itself and those before it. Boxes
  // count as overlapping if they share more than 1 pixel in both directions. If one reaches from 0
  // to 100 and the other from 99.5 to 150, they share 0.5, which doesn't count.
  return boxes.flatMap((a, i) =>
    boxes
      .slice(i + 1)
      .filter(({ box }) => Math.min(a.box.right, box.right) - Math.max(a.box.left, box.left) > 1)
      .filter(({ box }) => Math.min(a.box.bottom, box.bottom) - Math.max(a.box.top, box.top) > 1)
      .map((b) => `${a.text} / ${b.text}`),
  );
}

/*
 * Checks which messages about the state of games change the rows of the list. The test puts the
 * element into a page, hands it a service of its own and makes it the active view. Then it fires
 * events on that service and reads the first cell of each row, polling because the list may redraw
 * later than the event.
 */
import './all-games-list.ts';
import { expect, test } from 'vitest';
import '../../styles/app.css';
import { EventAggregator } from '../../foundation/events.ts';
import { fill, trusted } from '../../foundation/markup.ts';
import type { GameState } from '../model/game-state.ts';
import type { Playing } from '../playing.ts';
import type { XmppEvents } from '../xmpp/events.ts';
import type { PlayingAllGamesList } from './all-games-list.ts';

/** A service that accepts every subscription. */
class Service extends EventAggregator<XmppEvents> {
  subscribeGames = () => {};
  cancelGamesSubscription = () => {};
}

const game = (name: string, stateType = 'playing') =>
  ({ name, white: name, black: 'bob', timeControl: { start: 300, inc: 0, max: 0 }, stateType }) as GameState;

test('a game leaves the list when it ends, also when only its room tells so', async () => {
  const service = new Service();
  fill(document.body, trusted('<main class="ov-main"><playing-all-games-list></playing-all-games-list></main>'));
  const list = document.querySelector('playing-all-games-list') as PlayingAllGamesList;
  list.setPlaying({ getXMPP: () => service, getUsername: () => 'kim' } as unknown as Playing);
  list.makeActiveView();
  const tell = (isGameRoomState: boolean, ...games: GameState[]) =>
    service.fire('xmppcomms:gameState', { games, ourGames: false, isGameRoomState });
  const rows = () => [...list.querySelectorAll('.ov-dt-row')].map((row) => row.firstElementChild?.textContent);
  // 37,800 seconds are 10 hours (36,000) and 30 minutes (1,800), hence the 10h 30m below.
  const long = { ...game('dan'), timeControl: { start: 37_800, inc: 30, max: 0 } };
  tell(false, game('ann'), game('eve'), long);
  await expect.poll(rows).toEqual(['ann', 'eve', 'dan']);
  expect(list.textContent).toContain('10h 30m+30s'); // cut, it would be hardly shorter
  // News from a game's room can end ann's game but must not add a row: other is still being
  // played, yet it may not show up.
  tell(true, game('ann', 'won'), game('other'));
  tell(false, game('eve', 'draw'));
  await expect.poll(rows).toEqual(['dan']);
});

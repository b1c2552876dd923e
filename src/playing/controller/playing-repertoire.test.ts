/*
 * Checks under which conditions the end of a game sends a request for a book, and what the request
 * holds. The stubs offer just the config and the socket methods that are needed.
 */
import { expect, test, vi } from 'vitest';
import { INITIAL_FEN } from '../../chess/board-state.ts';
import { MoveList } from '../../chess/move-list.ts';
import { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { WHITE } from '../../chess/piece.ts';
import { PlayingRepertoire } from './playing-repertoire.ts';

test.each([
  ['on a large screen', false, true, 1],
  ['on a phone', true, true, 0],
  ['for a player who wants none', false, false, 0],
])('a finished game asks for a book %s: %#', (_, isMobile, usePlayingRecos, count) => {
  const sendQueuedPromise = vi.fn().mockResolvedValue({});
  const socket = { sendQueuedPromise, watchFor: () => {} };
  const moveList = new MoveList();
  moveList.setFromLalgArray(['e2e4', 'e7e5']);
  const repertoire = new PlayingRepertoire({ getConfig: () => ({ usePlayingRecos }) }, socket, isMobile);
  repertoire.checkAgainstGame(new PgnGame({ moveList }), WHITE);
  const data = { recoType: 'playing', moves: ['e2e4', 'e7e5'], startPosition: INITIAL_FEN, ourColour: WHITE };
  const sent = sendQueuedPromise.mock.calls.map(([fields, name]) => [name, fields]);
  // A count of 0 gives an empty list, which demands that nothing was sent. Fields beyond those in
  // `data` are allowed.
  expect(sent).toMatchObject(Array(count).fill(['get-book-recos', data]));
});

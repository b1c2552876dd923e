import { expect, test } from 'vitest';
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
  const sent: unknown[] = [];
  const send = (message: unknown) => void sent.push(message);
  const socket = { send, watchFor: () => {}, getCarrierId: () => 1, getConnectId: () => 1 };
  const moveList = new MoveList();
  moveList.setFromLalgArray(['e2e4', 'e7e5']);
  const repertoire = new PlayingRepertoire({ getConfig: () => ({ usePlayingRecos }) }, socket, isMobile);
  repertoire.checkAgainstGame(new PgnGame({ moveList }), WHITE);
  const data = { recoType: 'playing', moves: ['e2e4', 'e7e5'], startPosition: INITIAL_FEN, ourColour: WHITE };
  expect(sent).toEqual(Array(count).fill({ eventName: 'get-book-recos', data }));
});

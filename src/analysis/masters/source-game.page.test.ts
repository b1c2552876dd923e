/*
 * Drives the link to a master's game with a scripted server, from the loading text to the final
 * answer. Opening a line sends the first request at once, and each test then decides what the
 * server replies or whether the connection drops. The same reply also fills the tags of the game.
 */
import { expect, test } from 'vitest';
import { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import type { GtmGameDetails } from './records.ts';
import { showSourceGame } from './source-game.ts';

const GAME: GtmGameDetails = {
  game_id: 12,
  white: 'Anna',
  black: 'Bert',
  elowhite: 2510,
  date: '1999.03.??',
  eco: 'C60',
};

const DETAILS = 'get-gtm-game-details';

/** A line for the game 12, and the server that is asked for it. */
function openLine() {
  const line = document.createElement('span');
  const server = new ScriptedSocket();
  const game = new PgnGame();
  const show = (flip = false) => showSourceGame({ holder: line, game }, server.client, 12, flip);
  const answer = async (reply: object) => {
    server.answer(DETAILS, reply);
    // The reply is handled in promise callbacks, so the text is read only after a timer has let
    // them run.
    await new Promise((done) => setTimeout(done));
    return line.textContent;
  };
  show();
  return { line, server, game, show, answer };
}

test.each([
  ['Anna (2510) vs Bert', GAME],
  ['None', {}],
  ['Error Loading Data', { errorResult: 'systemDown' }],
])('shows "%s" after the answer %j', async (text, reply) => {
  const { line, answer } = openLine();
  expect(line.textContent).toBe('Loading...');
  expect(await answer(reply)).toBe(text);
});

test('asks again when the answer is lost with its connection', async () => {
  const { server, answer } = openLine();
  server.disconnect();
  server.connect();
  await expect.poll(() => server.sent(DETAILS).length).toBe(2);
  expect(await answer(GAME)).toBe('Anna (2510) vs Bert');
});

test('leads to the game, seen from the side that was guessed last', async () => {
  // `openLine` has already asked without a flip. The second request replaces that one for the same
  // element, so only its reply may fill the line.
  const { line, show, answer } = openLine();
  show(true);
  await answer(GAME);
  const link = line.querySelector('a');
  const start = 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR%20w%20KQkq%20-%200%201';
  expect(link?.pathname).toBe(`/gamedb/game/12/${start}&flip=true`);
  expect(link?.ariaLabel).toContain('Date:1999-03,');
});

test('names the game for its PGN', async () => {
  const { game, answer } = openLine();
  // `\20` is an escaped space, and "d" stands for a draw. The pattern also fixes the order of the
  // tags, with `s` letting it run across lines.
  await answer({ ...GAME, white: 'Anna\\20B.', result: 'd' });
  expect(game.toPGN()).toMatch(/\[Date "1999.03.\?\?"\].*\[White "Anna B."\].*\[Result "1\/2-1\/2"\].*\[ECO "C60"\]/s);
});

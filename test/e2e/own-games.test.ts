/*
 * Plays through a problem taken from the user's own game, from the choice of the problem set to
 * the judged move list. The problem is handed to the service as its single tactic.
 */
import { openApp, serve, test } from './journey.ts';
import { SMOTHERED, Solver } from './solver.ts';

const GAME = {
  ...{ player: 'demo', white: 'demo', black: 'anna', result: 'b', date: '2026.12.26' },
  ...{ opening: 'Italian Game', eco: 'C50', moves: '', missed: [] },
};

/** A mate that "demo" has missed in a game. */
const MISSED = {
  ...SMOTHERED,
  pgn: undefined,
  own: {
    ...{ gameId: 1, game: GAME, ply: 62, rating: 1500 },
    best: { isMate: true, score: 2, line: SMOTHERED.moves },
    played: { isMate: false, score: -300, line: 'b3b7 d2d1' },
  },
};

test('a player solves what he has missed in his own game, and an engine judges him', async ({ page }) => {
  const solver = new Solver(page, 'tactics');
  await openApp(page, await serve({ tactics: [MISSED] }), 'demo');
  await page.tap('.ov-mobile-tactics-launch');
  await page.getByRole('button', { name: 'Change set' }).tap();
  await page.getByText('From my games').tap();
  await page.getByText('My problems').tap();
  await page.getByRole('button', { name: 'Start', exact: true }).tap();
  await solver.ready();
  await solver.play('h6f7');
  await solver.seesResult('1.Nf7+:Tryagain');
  // The first try was a check that wins more slowly, so the problem goes on. After the queen's
  // sacrifice, ready() waits for Black's reply before the knight mates.
  await solver.play('b3g8');
  await solver.ready();
  await solver.play('h6f7');
  await solver.seesResult(/^check/);
  // The game's move b3b7 with its score of -300 is shown as -3.00. The problem carries no PGN, so
  // the mate in 4 can't come from a note there.
  await solver.seesMoves(/TRYAGAINmate41\.Nf7\+.*GAMEMOVE-3\.001\.Qxb7/);
});

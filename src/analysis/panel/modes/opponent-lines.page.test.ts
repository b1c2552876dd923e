/*
 * Requests opponent lines from the panel as another screen would, and collects what the
 * `tacticMoves` event brings. The test plays the engine: `answer` delivers a full set of lines and
 * a best move, which ends the pending search. The tests then compare the answers with the number
 * of searches, which shows whether an answer came from the engine or from the store of earlier
 * ones.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { INITIAL_FEN } from '../../../chess/board-state.ts';
import type { DialogElement } from '../../../ui/notices/dialog.ts';
import { PanelDriver } from '../test-panel.ts';

const OTHER = '4k3/8/8/8/8/8/4P3/4K3 w - - 0 1';
const heard = vi.fn();
let user: PanelDriver;
/** The answers so far: the positions with the first moves of their lines. */
const answers = () =>
  heard.mock.calls.map(([{ fen, bestMoves }]) => [fen, ...bestMoves.map(({ pv }: { pv: string[] }) => pv[0])]);

beforeEach(async () => {
  // The player wants two lines. The engine is still asked for five, and the answer is cut to two
  // afterwards.
  localStorage.setItem('analysis-panel:options', JSON.stringify({ multiPv: 2 }));
  heard.mockClear();
  user = await PanelDriver.open({ attributes: { 'tactic-opponent': 'true' } });
  user.panel.on('tacticMoves', heard);
});
afterEach(() => user.close());

function answer(): void {
  user.engine('info depth 9 multipv 1 score cp 10 pv e2e4');
  user.engine('info depth 8 multipv 2 score cp 50 pv e2e4'); // left over from the depth before
  user.engine('info depth 8 multipv 3 score cp 30 pv e2e3');
  user.engine('info depth 8 multipv 4 score cp 0 pv e1d1');
  user.engine('bestmove e2e4');
}

test('the best lines come in their order, as many as the player wants, and are known the next time', () => {
  user.panel.requestOpponentLine(INITIAL_FEN, 5);
  user.panel.requestOpponentLine(OTHER, 5); // only the latest request is answered
  expect(user.searches.at(-1)).toMatchObject({ fen: OTHER, movetime: 5, multipv: 5, engine: 'stockfish latest' });
  answer();
  user.panel.requestOpponentLine(OTHER, 5);
  expect([answers(), user.searches.length]).toEqual([[...Array(2)].map(() => [OTHER, 'e2e3', 'e2e4']), 2]);
  // The think time is part of the key, so the stored answer for 5 seconds doesn't serve a request
  // for 6.
  user.panel.requestOpponentLine(OTHER, 6);
  expect(user.searches).toHaveLength(3);
});

test('an answer that was cut short, or has no lines, is not kept', () => {
  user.panel.requestOpponentLine(OTHER, 5);
  // The requester still gets the lines found so far, but the next request has to search again.
  user.panel.stop();
  answer();
  user.panel.requestOpponentLine(OTHER, 5);
  user.engine('bestmove e2e4');
  user.panel.requestOpponentLine(OTHER, 5);
  user.panel.startAnalysing(); // waits for the answer
  answer();
  expect(answers()).toEqual([[OTHER, 'e2e3', 'e2e4'], [OTHER], [OTHER, 'e2e3', 'e2e4']]);
});

test('a player whose other engines leave it no thread is told once, however often it is asked', () => {
  const refuse = () => {
    user.panel.requestOpponentLine(OTHER, 5);
    user.notice('Too many threads, using 4 - requested 1 - max 4');
    const dialog = document.querySelector<DialogElement>('ov-dialog:not(:has(> [inert]))');
    dialog?.close(true);
    return dialog !== null;
  };
  const told = [refuse(), refuse()];
  user.panel.requestOpponentLine(OTHER, 5);
  answer();
  // `refuse` asks for OTHER, which is now stored and starts no search. This request keeps one
  // pending, so that the notice has something to refuse.
  user.panel.requestOpponentLine(INITIAL_FEN, 5);
  expect([...told, refuse()]).toEqual([true, false, true]);
});

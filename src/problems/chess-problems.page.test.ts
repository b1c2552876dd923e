import { expect, test, vi } from 'vitest';
import { ScreenDriver } from './screen-driver.ts';

const NEXT = '.ov-tactics-next-button';
const RETRY = '.ov-tactics-retry-button';
const GIVE_UP = '.ov-problem-give-up-button';
const MOVES = '.ov-move-list-container';
const MATE = { position: '6k1/1p3ppp/8/8/8/8/5PPP/R5K1 b - - 0 1', prevmove: 'b7b6', moves: 'a1a8' };

test('giving up before the opening move ends the problem for good', async () => {
  const solver = await ScreenDriver.open('tactics');
  solver.load({ ...MATE, problem_set_id: 0 });
  await solver.wait(4000);
  solver.tap(GIVE_UP);
  await solver.wait(6000);
  expect(solver.screen.board.toFen()).toContain(' b ');
  expect(document.querySelector('.ov-clock-ticking[data-id=tactics]')).toBeNull();
  expect(solver.sent('mark')).toMatchObject([{ c: false, wm: '', wmn: null, wr: 'giveup', s: 0, af: 0 }]);
});

test.each([
  ['tactics', { errorResult: '<img src=x>' }, 'Errorgettingproblem:<imgsrc=x>'],
  ['tactics', { errorResult: 'pendingProblem' }, 'Resume/Abandon'],
  ['tactics', { problemInfo: { pgn: '1. e4 Qxf7 *' } }, 'Errorloadingtactic'],
  ['endgames', { problemInfo: { position: 'nonsense' } }, 'Errorloadingtactic'],
  ['endgames', { problemInfo: { ...MATE, prevmove: 'a5a4' } }, 'Errorloadingtactic'],
] as const)('%s: after %j the user is told, and can ask again', async (type, reply, told) => {
  const solver = await ScreenDriver.open(type);
  solver.screen.getProblem();
  solver.answer('get', reply);
  expect(solver.text('ov-dialog')).toContain(told);
  expect(solver.screen.isProblemActive()).toBe(false);
  expect(solver.offers(`.ov-${type}-next-button`)).toBe(true);
});

test('while the service is down, the same request goes out again', async () => {
  const fen = '6k1/8/5K2/8/8/8/8/R7 w - - 0 1';
  const solver = await ScreenDriver.open('endgames', { fen });
  solver.answer('get', { errorResult: 'systemDown' });
  await solver.wait(20_000);
  expect(solver.sent('get')).toEqual(Array(2).fill({ problemId: 0, vo: false, fen }));
});

test('a result that is still on its way holds the next problem back, and shows nothing of it', async () => {
  const solver = await ScreenDriver.open('tactics');
  solver.load(MATE);
  await solver.play('a1a8');
  solver.screen.getProblem();
  solver.answer('get', { errorResult: 'pendingProblem' });
  expect(document.querySelector('ov-dialog')).toBeNull();
  solver.answer('mark', { correct: true, problem_id: 7 });
  expect(solver.sent('get')).toHaveLength(3);
  solver.answer('get', { problemInfo: { ...MATE, problem_id: 8 } });
  solver.answer('mark', { correct: true, problem_id: 7 });
  expect(solver.screen.isProblemActive()).toBe(true);
  expect(solver.text('problem-result') + solver.text(MOVES)).toBe('');
});

test('a problem from an earlier run is abandoned, and leaves nothing to retry', async () => {
  const solver = await ScreenDriver.open('tactics');
  solver.screen.getProblem();
  solver.answer('get', { errorResult: 'pendingProblem' });
  await solver.wait(0);
  solver.tap('ov-dialog ov-button + ov-button');
  expect(solver.sent('mark')).toEqual([{ abandon: true, ac: 0, l: 0, pl: 6 }]);
  solver.answer('mark', { correct: false, abandon: true });
  expect([solver.offers(NEXT), solver.offers(RETRY)]).toEqual([true, false]);
});

test('a result that the service refuses leaves the way to the next problem', async () => {
  const solver = await ScreenDriver.open('tactics');
  const alert = vi.spyOn(window, 'alert').mockReturnValue();
  solver.load(MATE);
  solver.tap(GIVE_UP);
  solver.answer('mark', { errorResult: 'noPending' });
  expect(alert).toHaveBeenCalledWith('error:noPending');
  expect(solver.offers(NEXT)).toBe(true);
});

test('the solution of a failed problem waits behind its button, for who wants that', async () => {
  const solver = await ScreenDriver.open('tactics', { showSolutionButton: true });
  solver.load(MATE);
  await solver.play('a1a7');
  solver.answer('mark', { correct: false });
  expect(solver.text(MOVES)).toBe('');
  solver.tap('.ov-tactics-solution-button');
  expect(solver.text(MOVES)).toContain('Ra8#');
});

test('when the next problem comes by itself, the last result can still be read', async () => {
  const solver = await ScreenDriver.open('tactics', { continueOnCorrect: true });
  solver.load(MATE);
  await solver.play('a1a8');
  solver.answer('mark', { correct: true, rating: 1507, change: 7 });
  solver.answer('get', { problemInfo: MATE });
  expect(solver.screen.isProblemActive()).toBe(true);
  expect(solver.text('problem-result')).toBe('check1507(+7.0)');
});

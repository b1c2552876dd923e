/*
 * Tests the tactics screen, and in a few cases the endgame one, with `ScreenDriver` in the place
 * of the service, the user and the passing time. A problem goes through the same steps: a `get` is
 * answered with a record, the clock starts, moves are played, and a `mark` reports the result,
 * whose reply opens the way to the next problem. The tests disturb these steps, for instance by a
 * view that is left, a reply that is late, refused or repeated, or another device. Waits add up
 * within a test, so their order and length decide the expected seconds.
 */
import { expect, test, vi } from 'vitest';
import { INITIAL_FEN } from '../chess/board-state.ts';
import type { ClockElement } from '../chess/clock-element.ts';
import { FullscreenControl } from '../foundation/page/fullscreen.ts';
import { HOUR } from '../foundation/time/units.ts';
import { preferences } from '../shell/preferences/preferences.ts';
import type { Shell } from '../shell/views/screens.ts';
import type { DialogElement } from '../ui/notices/dialog.ts';
import { snackbar } from '../ui/notices/snackbar.ts';
import { interruptSolving } from './notices/solving-state.ts';
import { openProblem } from './open-problem.ts';
import type { ProblemScreenConfig } from './screen/screen-config.ts';
import { ScreenDriver } from './test-screen.ts';

const NEXT = '.ov-tactics-next-button';
const RETRY = '.ov-tactics-retry-button';
const GIVE_UP = '.ov-problem-give-up-button';
const MOVES = '.ov-move-list-container';
/**
 * The screen plays Black's b7b6 as the opponent's opening move; a1a8 then mates on the back rank.
 * One right move thus solves the problem, and one such as a1a7 fails it.
 */
const MATE = { position: '6k1/1p3ppp/8/8/8/8/5PPP/R5K1 b - - 0 1', prevmove: 'b7b6', moves: 'a1a8' };

/**
 * Tells the listeners of a changed preference that needs no reload, so the open screen has to
 * react to it by itself.
 */
function prefer(preferenceName: string, preferenceValue: string | number | boolean): void {
  preferences.fire('preferenceChanged', { preferenceName, preferenceValue, requiresReload: false });
}

// In the blitz set the opening move comes after 5 s. Giving up at 4 s must cancel it: at 10 s it
// is still Black's turn, no clock ticks, and 0 s are reported.
test('giving up before the opening move ends the problem for good', async () => {
  const solver = await ScreenDriver.open('tactics');
  await solver.load({ ...MATE, problem_set_id: 0 });
  await solver.wait(4000);
  solver.tap(GIVE_UP);
  await solver.wait(6000);
  expect(solver.screen.board.toFen()).toContain(' b ');
  expect(document.querySelector('.ov-clock-ticking[data-id=tactics]')).toBeNull();
  expect(solver.sent('mark')).toMatchObject([{ c: false, wm: '', wmn: null, wr: 'giveup', s: 0, af: 0 }]);
});

// The user is away for 600 s in both rows. In the first, only the 5 s after the return count. In
// the second, 15 s less the 5 s before the opening move leave 10, and the last 5 s make it 15.
test.each([
  ['before the opening move', 0, 5],
  ['while the user thinks', 15_000, 15],
])('the time of a game that calls the user away %s does not count for the problem', async (_, called, s) => {
  const solver = await ScreenDriver.open('tactics');
  await solver.load({ ...MATE, problem_set_id: 0 });
  await solver.wait(called);
  interruptSolving();
  await solver.see(false);
  await solver.wait(600_000);
  await solver.see(true);
  await solver.wait(5000);
  await solver.play('a1a8');
  expect(solver.sent('mark')).toMatchObject([{ c: true, s }]);
});

// In set 1 the clock starts at once and stands still while the user is away: 15 + 5 = 20. In set
// 0, the blitz set, it starts after 5 s and runs on: 15 + 600 + 5 = 620.
test.each([
  ['does not count', 1, 20],
  ['counts in the blitz set', 0, 620],
])('the time while the user looks at another view %s', async (_, problem_set_id, s) => {
  const solver = await ScreenDriver.open('tactics');
  const clocks = () => solver.messages('problem-clock').map((told) => (told as { used: number }).used);
  await solver.load({ ...MATE, problem_set_id });
  await solver.wait(problem_set_id ? 15_000 : 20_000);
  await solver.see(false);
  await solver.wait(600_000);
  await solver.see(true);
  await solver.wait(5000);
  // Set 1 tells the time used at the load, on leaving and on return. Set 0 sends one message after
  // the first, and that one carries no time.
  expect(clocks()).toEqual(problem_set_id ? [0, 15_000, 15_000] : [0, undefined]);
  // The clock of the session leaves out the 600 s in both sets, but it counts the wait for the
  // opening move, so set 0 shows 20 + 5 = 25.
  expect(solver.text('ov-clock[data-id=problem-session]')).toBe(problem_set_id ? '00:20' : '00:25');
  await solver.play('a1a8');
  expect(solver.sent('mark')).toMatchObject([{ c: true, s }]);
});

test('the clock of a problem that lies open over night stops after an hour', async () => {
  const solver = await ScreenDriver.open('tactics');
  await solver.load(MATE);
  // Nine hours are set on the clock instead of being waited for. Both the display and the reported
  // 3600 s must stop at one hour.
  document.querySelector<ClockElement>('ov-clock[data-id=tactics]')?.setLastStartTime(9 * HOUR);
  await solver.wait(1000);
  expect(solver.text('ov-clock[data-id=tactics]')).toBe('01:00:00');
  await solver.play('a1a8');
  expect(solver.sent('mark')).toMatchObject([{ s: 3600 }]);
});

// `clockStart`, in ms, marks a problem as resumed, and a value of 0 does so, too; it must not be
// taken for a missing one. The clock then runs at once, where a new problem of the blitz set would
// first wait 5 s for its opening move.
test.each([0, 30])('a problem resumed after %i s goes on with its time, and without another wait', async (s) => {
  const solver = await ScreenDriver.open('tactics');
  await solver.load({ ...MATE, problem_set_id: 0, clockStart: s * 1000 });
  await solver.wait(1000);
  expect(solver.text('ov-clock[data-id=tactics]')).toBe(s ? '00:31' : '00:01');
  window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  // One message comes from the load and one from the attempt to leave the page. A start at 30 s is
  // told as 30,000 ms and then, a second later, as 31,000.
  expect(solver.messages('problem-clock')).toEqual([s, s + 1].map((used) => ({ n: 'k3', used: used * 1000 })));
  await solver.play('a1a8');
  expect(solver.sent('mark')).toMatchObject([{ c: true, s: s + 1 }]);
});

test('a problem that comes while the user is elsewhere begins when the user returns', async () => {
  const solver = await ScreenDriver.open('tactics');
  await solver.see(false);
  await solver.load({ ...MATE, problem_set_id: 0 });
  await solver.wait(600_000);
  expect(solver.screen.isProblemActive()).toBe(false);
  await solver.see(true);
  await solver.wait(10_000);
  await solver.play('a1a8');
  // Of the 10 s after the return, 5 go to the wait for the opening move. The 600 s before do not
  // count, since the problem had not begun.
  expect(solver.sent('mark')).toMatchObject([{ c: true, s: 5 }]);
});

test('a problem that came to a hidden page begins when the page shows, for guests, too', async () => {
  const solver = await ScreenDriver.open('tactics', { isGuest: true });
  // A test cannot really hide its page, so the getter is replaced. The event has to be sent as
  // well, because a changed getter alone tells the screen nothing.
  const hidden = vi.spyOn(document, 'hidden', 'get');
  const hide = (isHidden: boolean) => {
    hidden.mockReturnValue(isHidden);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  hide(true);
  await solver.load(MATE);
  expect(solver.screen.isProblemActive()).toBe(false);
  hide(false);
  await solver.wait(0);
  expect(solver.screen.isProblemActive()).toBe(true);
});

test('in the blitz set the solver is told that the opponent moves first', async () => {
  const solver = await ScreenDriver.open('tactics');
  const prompt = () => solver.text('.ov-problem-prompt strong');
  await solver.load({ ...MATE, problem_set_id: 0 });
  // Black is to move in the loaded position although White is to solve it, so the prompt names
  // Black until the opening move has been played.
  expect(prompt()).toBe('Waitingforblackmove');
  await solver.wait(5000);
  expect(prompt()).toBe('Whitetomove');
});

// The first row has markup in the error, which must show as text and not become an image. The last
// three have records that cannot be set up: an illegal queen move, a position that is none, and an
// opening move from the empty square a5. The texts are compared without spaces.
test.each([
  ['tactics', { errorResult: '<img src=x>' }, 'Errorgettingproblem:<imgsrc=x>'],
  ['tactics', { errorResult: 'pendingProblem' }, 'Resume/Abandon'],
  ['tactics', { problemInfo: { pgn: '1. e4 Qxf7 *' } }, 'Errorloadingtactic'],
  ['endgames', { problemInfo: { position: 'nonsense' } }, 'Errorloadingtactic'],
  ['endgames', { problemInfo: { ...MATE, prevmove: 'a5a4' } }, 'Errorloadingtactic'],
] as const)('%s: after %j the user is told, and can ask again', async (type, reply, told) => {
  const solver = await ScreenDriver.open(type);
  solver.screen.getProblem();
  await solver.answer('get', reply);
  expect(solver.text('ov-dialog')).toContain(told);
  document.querySelector<DialogElement>('ov-dialog')?.close();
  expect(solver.screen.isProblemActive()).toBe(false);
  // A failed load must not leave the user stuck, so the button for another problem has to be there
  // once the dialog is closed.
  expect(solver.offers(`.ov-${type}-next-button`)).toBe(true);
});

test('while the service is down, the same request goes out again', async () => {
  const fen = '6k1/8/5K2/8/8/8/8/R7 w - - 0 1';
  const solver = await ScreenDriver.open('endgames', { fen });
  await solver.answer('get', { errorResult: 'systemDown' });
  await solver.wait(20_000);
  // The second request is the repetition, sent within the 20 s. It has to carry the user's `fen`
  // like the first, or the position asked for would be lost.
  expect(solver.sent('get')).toEqual(Array(2).fill({ problemId: 0, vo: false, fen }));
});

test('a problem to view is not set to be solved if the service was down, and the user has been elsewhere', async () => {
  const solver = await ScreenDriver.open('tactics', { viewingOnly: true, problemId: 7 });
  await solver.answer('get', { errorResult: 'systemDown' });
  // This switches to solving while the request for problem 7 waits to be repeated. The reply must
  // still be treated in the way it was asked for, so the problem is shown and not set to be
  // solved.
  openProblem(solver.screen, { problemId: -1, setId: -1, solving: true }); // back by the app's menu
  await solver.wait(20_000);
  await solver.answer('get', { problemInfo: MATE });
  expect([solver.screen.probData?.moves, solver.screen.isProblemActive()]).toEqual([MATE.moves, false]);
});

test('who has finished the problem on another device keeps the rating from there, and learns why', async () => {
  const solver = await ScreenDriver.open('tactics');
  const toast = vi.spyOn(snackbar, 'showLongToast');
  await solver.load(MATE);
  await solver.play('a1a8');
  await solver.answer('mark', { correct: true, rating: 1507, change: 0, notLive: true });
  // 'check' is the text of the icon in front of the rating. A change of 0 reads 0.00.
  expect(solver.text('problem-result')).toBe('check1507(0.00)');
  expect(toast).toHaveBeenCalledWith(expect.stringContaining('already finished this problem elsewhere'));
  expect(solver.offers(NEXT)).toBe(true);
});

// Each reply answers a message about the clock. Set 1 sends one on leaving and one on return, so
// here the news comes with the second; the blitz set sends one, and its reply already has the
// news.
test.each([
  ['a problem', 1, [{}, { isOver: true }]],
  ['a blitz problem', 0, [{ isOver: true }]],
])(
  'who returns to %s that another device has finished meanwhile sees its solution',
  async (_, problem_set_id, replies) => {
    const solver = await ScreenDriver.open('tactics');
    await solver.load({ ...MATE, problem_set_id });
    await solver.wait(5000);
    await solver.deliver('problem-clock-result', {});
    await solver.see(false);
    await solver.see(true);
    for (const reply of replies) await solver.deliver('problem-clock-result', reply);
    expect([solver.screen.isProblemActive(), solver.text(MOVES)]).toEqual([false, '1.Ra8#']);
    // No `mark` may go out, because the result has been given on the other device.
    expect([solver.offers(NEXT), solver.offers(RETRY), solver.sent('mark')]).toEqual([true, true, []]);
  },
);

test('a result that the service has failed to store goes out again, and then counts', async () => {
  const solver = await ScreenDriver.open('tactics');
  await solver.load(MATE);
  await solver.play('a1a8');
  await solver.answer('mark', { errorResult: 'systemDown' });
  await solver.wait(5000);
  // The count includes the first attempt, so exactly one repetition has gone out within the 5 s.
  expect(solver.sent('mark')).toHaveLength(2);
  await solver.answer('mark', { correct: true, problem_id: 7 });
  expect(solver.offers('.ov-tactics-next-button')).toBe(true);
});

test('who waits for long without a connection learns why, for as long as it lasts', async () => {
  const solver = await ScreenDriver.open('tactics');
  solver.screen.getProblem();
  await solver.wait(60_000);
  // The minute without a reply has brought up the reason. It must go as soon as a reply comes,
  // since it is no longer true then.
  expect(solver.text('.ov-wait-reason')).toBe('Waitingforaconnection');
  await solver.answer('get', { problemInfo: { ...MATE, problem_id: 8 } });
  expect(solver.text('.ov-wait-reason')).toBe('');
});

test('a result that is still on its way holds the next problem back, and shows nothing of it', async () => {
  const solver = await ScreenDriver.open('tactics');
  await solver.load(MATE);
  await solver.play('a1a8');
  solver.screen.getProblem();
  // The service still takes the first problem for unfinished, because its result has not been
  // confirmed. Asking the user whether to resume it would make no sense, so no dialog may open.
  await solver.answer('get', { errorResult: 'pendingProblem' });
  expect(document.querySelector('ov-dialog')).toBeNull();
  await solver.answer('mark', { correct: true, problem_id: 7 });
  // The three requests are the one of `load`, the one just refused, and one that the screen sends
  // by itself after the result is confirmed.
  expect(solver.sent('get')).toHaveLength(3);
  await solver.answer('get', { problemInfo: { ...MATE, problem_id: 8 } });
  // The reply for problem 7 comes a second time while problem 8 is open. It must neither end that
  // problem nor show a result in it.
  await solver.answer('mark', { correct: true, problem_id: 7 });
  expect(solver.screen.isProblemActive()).toBe(true);
  expect(solver.text('problem-result') + solver.text(MOVES)).toBe('');
});

test('a problem from an earlier run is abandoned, and leaves nothing to retry', async () => {
  const solver = await ScreenDriver.open('tactics');
  solver.screen.getProblem();
  await solver.answer('get', { errorResult: 'pendingProblem', n: 5 });
  await solver.wait(0);
  // The selector finds the second button of the dialog, the one that abandons the problem.
  solver.tap('ov-dialog ov-button + ov-button');
  const sent = { at: expect.any(Number), timeZone: expect.any(String) };
  // `toEqual` lets no further field pass. The time and the time zone depend on the run, so only
  // their types are compared.
  expect(solver.sent('mark')).toEqual([{ abandon: true, n: 5, ac: 0, l: 0, pl: 6, ...sent }]);
  await solver.answer('mark', { correct: false, abandon: true });
  // The abandoned problem was not loaded in this run, so there is nothing that could be tried
  // again.
  expect([solver.offers(NEXT), solver.offers(RETRY)]).toEqual([true, false]);
  const advice = document.querySelector<DialogElement>('.ov-dialog-error-message');
  expect(advice?.getConf().modal).toBe(false); // "Next" can be tapped, as the text says
  solver.tap(NEXT);
  expect(advice?.closed).toBe(true);
});

test('a problem that was only to be viewed is resumed with its solution hidden', async () => {
  const solver = await ScreenDriver.open('tactics', { viewingOnly: true, problemId: 7 });
  await solver.answer('get', { errorResult: 'pendingProblem' });
  await solver.wait(0);
  expect(solver.offers(NEXT)).toBe(false);
  // The third button resumes the unfinished problem, which need not be number 7.
  solver.tap('ov-dialog ov-button + ov-button + ov-button');
  await solver.answer('get', { problemInfo: MATE });
  // The second request no longer has `vo`. If the viewing mode stayed on, the moves would be shown
  // to a user who is about to solve the problem.
  expect(solver.sent('get')).toEqual([{ problemId: 7, vo: true }, { resume: true }]);
  expect([solver.screen.isProblemActive(), solver.text(MOVES)]).toEqual([true, '']);
});

test('a problem that is opened for its comments leads to their page, unless the user has left', async () => {
  const infoClicked = vi.fn();
  const shell = { infoClicked, aboutToLoadProblem: () => {} } as unknown as Shell;
  // Both rounds count on the same mock, so the one in which the user has left must come first: its
  // count stays 0, and the second round brings it to 1.
  for (const isThere of [false, true]) {
    const solver = await ScreenDriver.open('tactics', { viewingOnly: true, problemId: 7, opensComments: true });
    solver.screen.setMobileUI(shell);
    solver.screen.style.display = isThere ? '' : 'none';
    const show = async (problem_id: number) => {
      await solver.answer('get', { problemInfo: { ...MATE, problem_id } });
      await solver.wait(4000);
    };
    await show(7);
    expect(infoClicked).toHaveBeenCalledTimes(isThere ? 1 : 0);
    solver.screen.getProblem(8); // as a tap on the graph of ratings does
    await show(8);
    // The wish to see the comments holds for the first problem alone, so number 8 adds no call.
    expect(infoClicked).toHaveBeenCalledTimes(isThere ? 1 : 0);
    // The next round opens a screen of its own, and the old one must not react along with it.
    solver.screen.destroy();
  }
});

test('a link that came during a problem changes nothing for the problem asked for after it', async () => {
  const solver = await ScreenDriver.open('tactics');
  await solver.load(MATE);
  // With `solving: false` this asks for a problem to view. That wish must not outlast the current
  // problem, so the later request for number 8 has `vo: false`.
  openProblem(solver.screen, { problemId: 5, setId: -1, solving: false });
  await solver.play('a1a8');
  await solver.answer('mark', { correct: true });
  solver.screen.getProblem(8); // as a tap on the graph of ratings does
  expect(solver.sent('get').at(-1)).toEqual({ problemId: 8, vo: false });
});

test('a viewed problem that was retried stays solved after a look at its details', async () => {
  const solver = await ScreenDriver.open('tactics', { viewingOnly: true, problemId: 7 });
  const comeBack = (solving: boolean) => openProblem(solver.screen, { problemId: 7, setId: -1, solving });
  await solver.answer('get', { problemInfo: { ...MATE, problem_id: 7 } });
  await solver.wait(4000);
  solver.tap(RETRY);
  await solver.wait(4000);
  comeBack(false); // the address is still that of the viewed problem
  await solver.play('a1a8');
  comeBack(true);
  // A single `get` shows that coming back has not loaded problem 7 anew, which would have wiped
  // out the solved retry. The sign stands alone, with no rating after it.
  expect([solver.text('problem-result'), solver.sent('get').length]).toEqual(['check', 1]);
});

test('a result that the service refuses leaves the way to the next problem', async () => {
  const solver = await ScreenDriver.open('tactics');
  // A real alert would hold up the page, and the test with it.
  const alert = vi.spyOn(window, 'alert').mockReturnValue();
  await solver.load(MATE);
  solver.tap(GIVE_UP);
  await solver.answer('mark', { errorResult: 'noPending' });
  expect(alert).toHaveBeenCalledWith('error:noPending');
  expect(solver.offers(NEXT)).toBe(true);
});

test('a problem can be abandoned that another device has finished meanwhile', async () => {
  const solver = await ScreenDriver.open('tactics');
  const alert = vi.spyOn(window, 'alert').mockReturnValue();
  solver.screen.getProblem();
  await solver.answer('get', { errorResult: 'pendingProblem' });
  await solver.wait(0);
  solver.tap('ov-dialog ov-button + ov-button');
  await solver.answer('mark', { errorResult: 'resumingWithNoPending' });
  expect(solver.sent('mark')).toMatchObject([{ abandon: true }]);
  // The service has nothing pending any more, which is all that abandoning was to achieve, so the
  // user needs no message.
  expect(alert).not.toHaveBeenCalled();
  expect(solver.offers(NEXT)).toBe(true);
});

test.each<[string, (solver: ScreenDriver) => unknown]>([
  ['a wrong move', (solver) => solver.play('a1a7')],
  ['giving up', (solver) => solver.tap(GIVE_UP)],
])('after %s the solution waits behind its button, if the user wants that', async (_, fail) => {
  const solver = await ScreenDriver.open('tactics', { showSolutionButton: true });
  await solver.load(MATE);
  await fail(solver);
  await solver.answer('mark', { correct: false });
  // The failed result is already known here, so the moves are held back by the setting and not by
  // a reply that is still to come.
  expect(solver.text(MOVES)).toBe('');
  solver.tap('.ov-tactics-solution-button');
  expect(solver.text(MOVES)).toContain('Ra8#');
  expect(document.activeElement?.textContent).toContain('Ra8#'); // for screen readers
});

test.each([
  ['in the app', {}],
  ['in a book', { 'content-solve': '' }],
])('when the next problem comes by itself %s, the last result can still be read', async (_place, attributes) => {
  const solver = await ScreenDriver.open('tactics', { continueOnCorrect: true, noStartDialog: true }, attributes);
  await solver.load(MATE);
  await solver.play('a1a8');
  await solver.answer('mark', { correct: true, rating: 1507, change: 7 });
  // The test has not asked for this problem: after the right answer the screen sends the `get` by
  // itself, because of `continueOnCorrect`.
  await solver.answer('get', { problemInfo: MATE });
  expect(solver.screen.isProblemActive()).toBe(true);
  // This is the result of the problem before, which stays although the new one is already active.
  // A change of 7 reads +7.0.
  expect(solver.text('problem-result')).toBe('check1507(+7.0)');
});

test('no piece moves while a problem loads, and a second problem leaves nothing of the first', async () => {
  const solver = await ScreenDriver.open('tactics');
  solver.screen.getProblem();
  const endTask = vi.fn();
  // Stands for something the user has begun on the board. Asking for another problem has to end
  // it, and to do so once.
  solver.screen.board.beginTask(endTask);
  solver.screen.getProblem(9);
  expect(endTask).toHaveBeenCalledOnce();
  // No problem has come yet, so this move must leave no trace in the list.
  await solver.play('e2e4');
  expect(solver.text(MOVES)).toBe('');
  await solver.answer('get', {
    problemInfo: { position: INITIAL_FEN, prevmove: 'e2e4', moves: 'e7e5', problem_id: 8 },
  });
  // Both requests are answered, in the order in which they were sent. The last one asked for must
  // win, with no move of problem 8 left in the list.
  await solver.answer('get', { problemInfo: { ...MATE, problem_id: 9 } });
  await solver.play('a1a8');
  expect(solver.text(MOVES)).toBe('1.Ra8#');
  expect(solver.sent('mark')).toMatchObject([{ problemId: 9, c: true }]);
});

// The window loses the focus twice. The first time there is no problem yet, which counts for
// nothing; the second time counts, except for guests. So `l` is 1 for users and 0 for guests.
test.each([
  [{}, 1],
  [{ solvingDirect: true, problemId: 9 }, 1],
  [{ isGuest: true }, 0],
] as [ProblemScreenConfig, number][])(
  'with %j a look elsewhere counts %i time, and only while a problem is solved',
  async (conf, l) => {
    const solver = await ScreenDriver.open('tactics', conf);
    // `dispatchEvent` returns false if a listener has cancelled the event, so true means that the
    // page can be left without a question.
    const leaves = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
    window.dispatchEvent(new Event('blur'));
    if (conf.problemId) await solver.answer('get', { problemInfo: MATE });
    else await solver.load(MATE);
    window.dispatchEvent(new Event('blur'));
    expect(leaves()).toBe(l === 0);
    solver.tap(GIVE_UP);
    expect(solver.sent('mark')).toMatchObject([{ l }]);
    expect(leaves()).toBe(true);
  },
);

// Both screens are opened for problem 9 alone, one to solve it and one to view it. This mode has
// to end when the problem turns out to be unknown; otherwise the next one would be viewed, or
// would not count for its set.
test.each([
  ['the next problem', { solvingDirect: true }, (solver: ScreenDriver) => solver.tap(NEXT)],
  [
    'another set',
    { viewingOnly: true },
    (solver: ScreenDriver) => {
      const change = { problemType: 0, problemSetId: 5, problemSetName: '', difficulty: 'easy', selectionType: 1 };
      return solver.deliver('update-problem-set-result', { ...change, retData: { getNextAfterChange: true } });
    },
  ],
])('who asks for %s after an unknown problem gets one that counts for its set', async (_, mode, ask) => {
  const solver = await ScreenDriver.open('tactics', { ...mode, problemId: 9 });
  await solver.answer('get', { errorResult: 'noSuchProblem' });
  await ask(solver);
  await solver.answer('get', { problemInfo: { ...MATE, numbers: { numberProblems: 120 } } });
  expect(solver.text('.ov-problems-numbers')).toBe('120inset');
  solver.tap(GIVE_UP);
  expect(solver.sent('mark')).toMatchObject([{ sd: false }]);
});

test('the space key asks for one next problem, unless one is being solved or the screen is hidden', async () => {
  const solver = await ScreenDriver.open('tactics');
  /** Returns whether the key may also scroll. */
  const space = () =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true, cancelable: true }));
  await solver.load(MATE);
  expect(space()).toBe(true);
  solver.tap(GIVE_UP);
  solver.screen.classList.add('ov-hidden');
  space();
  // This one request is from `load`. Neither the key during the problem nor the one on the hidden
  // screen has added another.
  expect(solver.sent('get')).toHaveLength(1);
  solver.screen.classList.remove('ov-hidden');
  // The key has asked for a problem here, so it must not scroll the page as well.
  expect(space()).toBe(false);
  space();
  // The last press finds a request already on its way, so it sends none.
  expect(solver.sent('get')).toHaveLength(2);
});

test('the keys are free after a typed solution, and type again in the next problem', async () => {
  const solver = await ScreenDriver.open('tactics');
  const { board } = solver.screen;
  const field = board.getMoveTextEntryField();
  await solver.load(MATE);
  await solver.wait(10_000);
  field.focus();
  field.value = 'a1a8';
  board.getMoveTextMakeMoveForm().requestSubmit();
  // If the field kept the focus, it would take in the next keys as text. With the body active,
  // they are free for the screen's own shortcuts.
  expect([solver.sent('mark').length, document.activeElement]).toEqual([1, document.body]);
  await solver.load(MATE);
  await solver.wait(10_000);
  // The user typed the last solution, so the field gets the focus back without a click.
  expect(document.activeElement).toBe(field);
});

test('preferences take effect while the screen lives', async () => {
  const solver = await ScreenDriver.open('tactics');
  const { board } = solver.screen;
  await solver.load(MATE);
  prefer('hide_solving_clock', 1);
  expect(solver.offers('ov-clock[data-id=tactics]')).toBe(false);
  prefer('hide_solving_clock', 2);
  expect(solver.offers('ov-clock[data-id=tactics]')).toBe(true);
  prefer('board_flipping_option', 1);
  prefer('continue_on_failed', 1);
  solver.tap(GIVE_UP);
  await solver.answer('mark', { correct: false });
  // The screen has asked for this problem by itself, because `continue_on_failed` was turned on
  // while the first one was open.
  await solver.answer('get', { problemInfo: MATE });
  // A smaller `top` is higher up, so a1 above a8 means a board seen from Black's side, although
  // White solves. A square that is not found gives 0, and if both were missing, the comparison
  // below would fail.
  const top = (square: string) => board.querySelector(`[data-square-id=${square}]`)?.getBoundingClientRect().top ?? 0;
  expect(solver.sent('get')).toHaveLength(2);
  expect(top('a1')).toBeLessThan(top('a8'));
});

test('without distraction a result is one sign, and the solution waits to be asked for', async () => {
  const solver = await ScreenDriver.open('tactics', { distractionFreeBoardSize: 'small' });
  const isBare = () => document.body.classList.contains('ov-distraction-free');
  // The event is fired by hand, since a browser goes to full screen only after a user's gesture.
  // The preference is still off, so nothing may change yet.
  FullscreenControl.fire('fullscreenChanged', { isFullscreen: true });
  expect(isBare()).toBe(false);
  prefer('distraction_free_solving', true);
  prefer('distraction_free_board_size', 'large');
  FullscreenControl.fire('fullscreenChanged', { isFullscreen: true });
  // The pattern collects each class of this kind, so a `free-small` left over from the start would
  // show up here.
  expect(solver.screen.board.className.match(/free-\S+/g)).toEqual(['free-large']);
  await solver.load(MATE);
  solver.tap(GIVE_UP);
  await solver.answer('mark', { correct: false });
  expect([isBare(), solver.text('.ov-problems-distraction-free-result'), solver.text(MOVES)]).toEqual([
    true,
    'close',
    '',
  ]);
  solver.tap('.ov-tactics-solution-button');
  expect([isBare(), solver.text(MOVES)]).toEqual([false, '1.Ra8#']);
  // An icon's sign is given by its text, so the crosses are found by the word 'close'. Several may
  // be in the screen, but only one of them may be visible.
  const signs = [...solver.screen.querySelectorAll('.material-icons')].filter((icon) => icon.textContent === 'close');
  expect(signs.filter((icon) => icon.checkVisibility())).toHaveLength(1);
  await solver.load(MATE);
  // Full screen has not ended in the meantime, so the next problem brings the bare view back after
  // the solution was shown.
  expect(isBare()).toBe(true);
  FullscreenControl.fire('fullscreenChanged', { isFullscreen: false });
  expect(isBare()).toBe(false);
});

// In a plain title, ** marks bold text. A title in HTML goes before the plain one; it loses its
// `onclick` and the second of its two line breaks.
test.each([
  [{ problem_title: 'Mate in **one**' }, 'Mate in <strong>one</strong>'],
  [{ problem_title: 'no', problem_title_html: '<b onclick="x()">Task</b><br><br>' }, '<div><b>Task</b><br></div>'],
])('the title of %j shows without scripts or an empty line', async (record, title) => {
  const solver = await ScreenDriver.open('tactics');
  await solver.load({ ...MATE, ...record });
  // The title may appear some time after the load, so it is read again until it matches.
  await expect.poll(() => document.querySelector('.ov-problem-title')?.innerHTML).toBe(title);
});

test('a position of more than seven pieces is refused', async () => {
  const solver = await ScreenDriver.open('endgames', { fen: '6k1/5ppp/8/8/8/8/6PP/R5K1 w - - 0 1' });
  // The ranks hold 1, 3, 2 and 2 pieces, kings and pawns included, which makes 8. The position is
  // refused on the device, before a request goes out.
  expect(solver.text('ov-dialog')).toContain('yourpositionhas8');
  expect(solver.sent('get')).toEqual([]);
});

test('after a change to another book, its series begins with its own problem, and ends at a page of the book', async () => {
  const solver = await ScreenDriver.open('tactics', { noStartDialog: true }, { 'content-solve': '' });
  // The second start names the same set as the first and sends nothing, so three starts lead to
  // two requests.
  for (const setId of [1000001, 1000001, 1000002]) solver.screen.startCSolve('viewer', setId);
  for (const n of [1, 2]) await solver.answer('get', { problemInfo: { ...MATE, n } });
  expect(solver.sent('get')).toMatchObject([{ problemSetId: 1000001 }, { problemSetId: 1000002 }]);
  // Both requests have been answered, and the problem of the set started last is the one that
  // stays.
  expect(solver.screen.probData?.n).toBe(2);
  solver.screen.setCLMode('viewer');
  expect(solver.screen.isProblemActive()).toBe(false);
  solver.screen.setLastUuid('of this page');
  solver.screen.startCSolve('viewer', 1000002);
  // Starting the series again has to clear the value set just before, even though the set is the
  // same as last time.
  expect(solver.screen.getLastUuid()).toBe(null);
  solver.screen.setCLMode('viewer'); // before the problem has come
  await solver.answer('get', { problemInfo: { ...MATE, n: 3 } });
  // The mode was set after the request had gone out, and the late reply must not bring the problem
  // to life again.
  expect(solver.screen.isProblemActive()).toBe(false);
  expect(solver.sent('get')).toHaveLength(3);
});

test("a book's solver names the task, has buttons of its own, and the book may keep the next problem back", async () => {
  const solver = await ScreenDriver.open(
    'tactics',
    { noStartDialog: true },
    { 'content-solve': '', 'content-type': 'solver' },
  );
  // By returning false, the listener keeps the next problem back. The single `get` at the end is
  // therefore still the one of the first problem.
  const asked = vi.fn(() => false);
  solver.screen.startCSolve('training', 1000001);
  await solver.answer('get', { problemInfo: { ...MATE, contentUuid: 'u1' } });
  expect(solver.text('.ov-problem-prompt')).toBe('WhitetomoveFindthebestmove');
  await solver.play('a1a8');
  expect(solver.sent('mark')).toMatchObject([{ c: true, pl: 9 }]);
  await solver.answer('mark', { correct: true });
  solver.screen.on('next-problem-clicked', asked);
  solver.tap('.ov-tactics-solver-next-button');
  // The event is fired once, with one argument that tells the book in which mode the button was
  // tapped.
  expect(asked.mock.calls).toMatchObject([[{ interactive: false, mode: 'training', cSolve: true }]]);
  // 'u1' came with the record as its `contentUuid`, so the book can still learn which problem was
  // the last.
  expect([solver.sent('get').length, solver.screen.getLastUuid()]).toEqual([1, 'u1']);
});

/*
 * Runs a whole problem screen through `ScreenDriver`, which taps, plays moves, answers requests
 * and delivers socket messages; the tests then check the texts, the buttons on offer and what was
 * sent. Much here depends on the order of replies, so the tests deliver them by hand, some late,
 * twice or unasked. A set change carries `retData`, which the reply brings back, and by which the
 * screen tells its own changes from others. Each test opens a screen of its own.
 */
import { expect, onTestFinished, test } from 'vitest';
import { ScreenDriver } from '../test-screen.ts';

/**
 * Black is to move in this position: b7b6 is played first, then White solves it with a single
 * move, a1a8, which is mate on the back rank.
 */
const MATE = { position: '6k1/1p3ppp/8/8/8/8/5PPP/R5K1 b - - 0 1', prevmove: 'b7b6', moves: 'a1a8' };
const STANDARD = { problemSetId: 1, problemSetName: 'Standard', difficulty: 'easy', selectionType: 1 };
const GIVE_UP = '.ov-problem-give-up-button';

test('another set brings its name and its own difficulty, and then its first problem', async () => {
  const solver = await ScreenDriver.open('tactics', STANDARD);
  const change = { problemSetId: 5, problemSetName: '<b>Pins &amp; forks', difficulty: 'hard', selectionType: 3 };
  await solver.deliver('update-problem-set-result', { ...change, problemType: 1 }); // for the endgames
  expect(solver.text('.ov-current-tactics-problem-set-name')).toBe('Standard');
  solver.screen.changeSet(5);
  const [{ retData }] = solver.messages('update-problem-set') as [{ retData: object }];
  // `changeSet` has sent its message, but the problem must wait for the reply: before that, the
  // screen still has the last set.
  expect(solver.sent('get')).toEqual([]);
  await solver.deliver('update-problem-set-result', { ...change, problemType: 0, retData });
  solver.screen.showChangeSet();
  // `<b>` stays visible as text, while `&amp;` has become `&`. The expected texts in these tests
  // have no spaces.
  expect(solver.text('.ov-set-name-session-panel')).toBe('<b>Pins&forksChangeset');
  // The difficulty came with the set, so sending it back would be pointless. A choice by the user
  // is sent, with the id of the new set.
  expect(solver.messages('set-problem-difficulty')).toEqual([]);
  expect(solver.sent('get')).toHaveLength(1);
  solver.screen.changeDifficulty('easy');
  expect(solver.messages('set-problem-difficulty')).toEqual([{ difficulty: 'easy', problemSetId: 5 }]);
});

// The steps are the order of events; the first "problem" is the stale one, from set 1. If the link
// comes after the request, `changeSet` makes the loader forget it. In the last two rows the reply
// about the set finds the next problem still loading, and the screen asks again.
test.each([
  ['asked for before a link to the set', ['next', 'link', 'problem', 'set', 'problem']],
  ['overtaken by the set', ['next', 'link', 'set', 'problem', 'problem']],
  ['asked for after a link to the set', ['link', 'next', 'set', 'problem', 'problem']],
  ['asked for while the chooser is open', ['next', 'set', 'problem', 'problem']],
])('a problem from the last set that was %s stays unseen', async (_, steps) => {
  const solver = await ScreenDriver.open('tactics', STANDARD);
  const requestedSets = () => solver.sent('get').map((data) => (data as { problemSetId: number }).problemSetId);
  const change = { ...STANDARD, problemSetId: 5, problemType: 0 };
  let n = 0;
  for (const step of steps) {
    // Checked before every step, and so also right after the stale problem has arrived.
    expect(solver.screen.isProblemActive()).toBe(false);
    if (step === 'next') solver.screen.getProblem();
    if (step === 'link') solver.screen.changeSet(5);
    if (step === 'set') {
      // Without a "link" step the screen has sent no such message, so `retData` is undefined, as
      // for a change that was made in the chooser.
      const [sent] = solver.messages('update-problem-set') as { retData: object }[];
      await solver.deliver('update-problem-set-result', { ...change, retData: sent?.retData });
    }
    if (step === 'problem') await solver.answer('get', { problemInfo: { ...MATE, n: ++n } });
  }
  expect(solver.screen.probData?.n).toBe(2);
  expect(requestedSets()).toEqual([STANDARD.problemSetId, 5]);
  // A clock message for `n: 1` would show that the stale problem had been started unseen.
  expect(solver.messages('problem-clock')).toEqual([{ n: 2, used: 0 }]);
});

// The new set is still taken on, but problem 9 is loading as the user's choice and not as the next
// of a set. `_setChanged` therefore stops before `getProblem`, and the request for 9 stays the
// only one.
test('a problem that was asked for after a link to a set is not replaced by one of the set', async () => {
  const solver = await ScreenDriver.open('tactics', STANDARD);
  solver.screen.changeSet(5);
  solver.screen.getProblem(9);
  const [{ retData }] = solver.messages('update-problem-set') as [{ retData: object }];
  await solver.deliver('update-problem-set-result', { ...STANDARD, problemSetId: 5, problemType: 0, retData });
  expect(solver.sent('get')).toEqual([{ problemId: 9, vo: false }]);
});

// The problem has to end first, because `_setChanged` drops a change while a problem is active. If
// the tap on "Retry" made it active again, the reply would be lost and no request for set 5 would
// follow.
test('a tap on "Retry" does not hold back the set that the user has chosen', async () => {
  const solver = await ScreenDriver.open('tactics', STANDARD);
  await solver.load(MATE);
  solver.tap(GIVE_UP);
  await solver.answer('mark', { correct: false, problem_id: 7, problem_set_id: 1 });
  solver.screen.changeSet(5);
  solver.tap('.ov-tactics-retry-button');
  const [{ retData }] = solver.messages('update-problem-set') as [{ retData: object }];
  await solver.deliver('update-problem-set-result', { ...STANDARD, problemSetId: 5, problemType: 0, retData });
  expect(solver.sent('get').at(-1)).toMatchObject({ problemId: -1, problemSetId: 5 });
});

test('a resumed problem brings the name of its set', async () => {
  const solver = await ScreenDriver.open('tactics', STANDARD);
  solver.screen.getProblem();
  await solver.answer('get', { errorResult: 'pendingProblem' });
  // Matches a button that follows two others, so the third in the row: it asks for the pending
  // problem, which belongs to set 5 and not to the screen's set 1.
  solver.tap('ov-dialog ov-button + ov-button + ov-button');
  const set = { ...STANDARD, problemSetId: 5, problemSetName: 'Mixed', problemType: 0 };
  await solver.answer('get', { problemInfo: { ...MATE, problem_set_id: 5 }, set });
  expect(solver.text('.ov-current-tactics-problem-set-name')).toBe('Mixed');
});

test('a set that cannot be had is reported once, and only by the screen that asked for it', async () => {
  const solver = await ScreenDriver.open('tactics', STANDARD);
  const refusal = { errorResult: 'noSuchProblemSet' };
  const notices = () => document.querySelectorAll('ov-dialog').length;
  // The screen has asked for nothing yet, so this refusal is not its own.
  await solver.deliver('update-problem-set-result', refusal);
  expect(notices()).toBe(0);
  solver.screen.changeSet(5);
  expect(solver.offers('.ov-tactics-next-button')).toBe(false);
  await solver.deliver('update-problem-set-result', refusal);
  // The reply before has settled the request, so this one must not open a second dialog.
  await solver.deliver('update-problem-set-result', refusal);
  expect(notices()).toBe(1);
  expect(solver.offers('.ov-tactics-next-button')).toBe(true);
});

// The screen has requested neither change. The one without `retData` is taken on, and the one
// marked with `parentType` leaves the name alone.
test.each([
  ['the chooser, which may be closed by now', 'Mixed', undefined],
  ["a book's screen", 'Standard', { parentType: 'own' }],
])('after a change by %s the screen names the set "%s"', async (_, name, retData) => {
  const solver = await ScreenDriver.open('tactics', STANDARD);
  const change = { ...STANDARD, problemSetId: 2, problemSetName: 'Mixed', problemType: 0, retData };
  await solver.deliver('update-problem-set-result', change);
  expect(solver.text('.ov-current-tactics-problem-set-name')).toBe(name);
});

// Loops are counted from zero, so `loopCounter: 0` reads "Loop 1". A zero is shown like other
// numbers; a part disappears only if its number is missing.
test.each([
  [{ numberProblems: 120 }, '120inset'],
  [{ numberProblems: 120, loopCounter: 0 }, '120inset,Loop1tune'],
  [{ numberProblems: 120, numberLearning: 0, numberScheduled: 4 }, '120inset(Learning:0,Scheduled:4)'],
])('the counters %j read %s', async (numbers, text) => {
  const solver = await ScreenDriver.open('tactics');
  await solver.load({ ...MATE, numbers });
  expect(solver.text('.ov-problems-numbers')).toBe(text);
});

// The error brings no numbers, yet the counter must read 0. Guests get the same counter but no way
// to other sets, neither on the screen nor in the dialog.
test.each([
  [{}, true],
  [{ isGuest: true }, false],
])('with %j the end of a set leads to the others: %s', async (conf, isOffered) => {
  const solver = await ScreenDriver.open('tactics', conf);
  solver.screen.getProblem();
  await solver.answer('get', { errorResult: 'noProblems' });
  expect([solver.text('.ov-problems-numbers'), solver.screen.isChangeSetVisible()]).toEqual(['0inset', isOffered]);
  expect(document.querySelector('ov-dialog')?.textContent.includes('Change set')).toBe(isOffered);
});

// `showChangeSetDialog` checks for an active problem when the panels' code is there, not when it
// is called. One is active here, so nothing opens.
test('the sets stay out of the way if their code comes when the next problem has begun', async () => {
  const solver = await ScreenDriver.open('tactics', STANDARD);
  await solver.load(MATE);
  solver.screen.showChangeSetDialog();
  expect(document.querySelector('ov-dialog')).toBeNull();
});

test('a book without problems does not lead to the sets of the app', async () => {
  const solver = await ScreenDriver.open('tactics', { noStartDialog: true }, { 'content-solve': '' });
  solver.screen.getProblem();
  await solver.answer('get', { errorResult: 'noProblems' });
  expect(document.querySelector('ov-dialog')?.textContent).not.toContain('Change set');
});

test('the counters of a set go with it, and stay when it is chosen again', async () => {
  const solver = await ScreenDriver.open('tactics', STANDARD);
  const countersAfter = async (problemSetId: number) => {
    await solver.deliver('update-problem-set-result', { ...STANDARD, problemSetId, problemType: 0 });
    return solver.text('.ov-problems-numbers');
  };
  await solver.load({ ...MATE, numbers: { numberProblems: 20, loopCounter: 0 } });
  expect(await countersAfter(5)).toBe('20inset,Loop1tune'); // a problem keeps its set
  solver.tap(GIVE_UP);
  // The first change was dropped because a problem was active. This one is taken, but the id is 1
  // before and after, so the counters stay. The next goes from 1 to 5, and `_setChanged` clears
  // them.
  expect(await countersAfter(STANDARD.problemSetId)).toBe('20inset,Loop1tune');
  expect(await countersAfter(5)).toBe('');
});

test('an ended session takes its last result, holds the next problem back, and begins anew with it', async () => {
  const solver = await ScreenDriver.open('tactics', { ...STANDARD, continueOnFailed: true });
  const count = () => solver.text('.ov-session-summary-correct-done');
  await solver.load(MATE);
  solver.tap('.ov-toggle-session-button');
  expect(solver.offers('.ov-problem-end-session-button')).toBe(true);
  solver.tap('.ov-problem-end-session-button');
  solver.tap(GIVE_UP);
  await solver.answer('mark', { correct: false });
  // The session was ended during the problem, and its result still counts. `continueOnFailed`
  // would otherwise bring the next problem, so the single `get` is the one from `load`.
  expect([count(), solver.sent('get').length]).toEqual(['0/1', 1]);
  expect(document.querySelector('problem-session .ov-clock-ticking')).toBeNull();
  await solver.load(MATE);
  await solver.play('a1a8');
  await solver.answer('mark', { correct: true });
  // In the old session this would read 1/2.
  expect(count()).toBe('1/1');
});

test('a session counts no problem of another set that was resumed in it', async () => {
  const solver = await ScreenDriver.open('tactics', STANDARD);
  const counts: string[] = [];
  for (const problem_set_id of [STANDARD.problemSetId, 5, undefined]) {
    await solver.load(MATE);
    solver.tap(GIVE_UP);
    await solver.answer('mark', { correct: false, problem_set_id });
    counts.push(solver.text('.ov-session-summary-correct-done'));
  }
  // The screen's set is 1: a result for it counts, one for set 5 doesn't, and one without a set id
  // counts as the screen's own.
  expect(counts).toEqual(['0/1', '0/1', '0/2']);
});

test.each([
  ['', true],
  ['is-guest', false],
])('the page of details shows the session before the first problem: with the class "%s" %s', async (user, isShown) => {
  document.body.className = `ov-mobile-view-sub-view-tactics-info ${user}`;
  // The tests share the body, so its classes must go even when this test fails.
  onTestFinished(() => void document.body.removeAttribute('class'));
  await ScreenDriver.open('tactics', { isGuest: !isShown });
  expect(document.querySelector('problem-session')?.closest('ov-collapsible')?.checkVisibility()).toBe(isShown);
});

test('a guest who opens his session while he solves finds the latest result in its graph', async () => {
  const solver = await ScreenDriver.open('tactics', { isGuest: true });
  for (const rating of [1490, 1480]) {
    await solver.load(MATE);
    // The session is opened before the result comes, so its graph is already drawn and has to take
    // in the new rating: 1490 and 1480 make two points.
    solver.tap('.ov-toggle-session-button');
    solver.tap(GIVE_UP);
    await solver.answer('mark', { correct: false, rating });
  }
  expect(document.querySelectorAll('.ov-rating-point')).toHaveLength(2);
});

test('a moderator disables a problem once it has ended', async () => {
  const solver = await ScreenDriver.open('tactics', { mod: true });
  await solver.load({ ...MATE, active: true });
  solver.tap(GIVE_UP);
  await solver.answer('mark', { correct: false });
  expect(solver.offers('.ov-tactics-disable-button')).toBe(true);
  solver.tap('.ov-tactics-disable-button');
  expect(solver.messages('disable-problem')).toEqual([{ problemId: 7 }]);
  // `_disabled` ignores replies about other problems, so the id must be 7, as in the request.
  await solver.deliver('disable-problem-result', { problemId: 7 });
  expect(solver.offers('.ov-tactics-disable-button')).toBe(false);
});

test('outside the app the start dialog recommends a book', async () => {
  const solver = await ScreenDriver.open('tactics', { ...STANDARD, useTacticsRecos: true }, {});
  const books = [{ recoDescription: 'Read BOOK_TITLE <now>', title: '<i>Pins & Forks', bookId: 3 }];
  expect(solver.messages('get-book-recos')).toEqual([{ recoType: 'tactics' }]);
  // The kind doesn't match this screen's "tactics", so the reply is ignored.
  await solver.deliver('get-book-recos-result', { recoType: 'endgames', books: [] });
  await solver.deliver('get-book-recos-result', { recoType: 'tactics', books });
  // The title replaces `BOOK_TITLE`, and the angle brackets in both strings stay plain text.
  expect(solver.text('.ov-using-problem-reco .ov-start-dialog-reco-panel')).toBe('menu_bookRead<i>Pins&Forks<now>');
  // The link is made from the title: brackets go, `&` becomes "and", and the words are in lower
  // case with hyphens between them. The book's id ends it.
  expect(document.querySelector('ov-dialog a')?.getAttribute('href')).toBe('/chess-books/ipins-and-forks/book/3');
});

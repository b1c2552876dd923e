/*
 * Plays problems from a user's own games on a whole problem screen, with a fake in place of the
 * engine's panel. A test makes moves through the `ScreenDriver`, decides with `engine.answer` when
 * and what the engine replies, and then checks the move list, the spinner, the result and the
 * marks sent. An answer goes to the position asked about last. The screen often asks about the
 * next position as soon as it has an answer, so the order of moves and answers in a test matters.
 */
import { expect, test } from 'vitest';
import type { AnalysedLine } from '../../chess/engine-lines.ts';
import { WHITE } from '../../chess/piece.ts';
import type { CircularProgressElement } from '../../ui/controls/progress.ts';
import type { ProblemScreenConfig } from '../screen/screen-config.ts';
import { ScreenDriver } from '../test-screen.ts';

const MOVES = '.ov-move-list-container';
const GIVE_UP = '.ov-problem-give-up-button';
const SPINNER = 'circular-progress.ov-tactics-spinner';

/** Nobody is ahead. What White's moves are worth is up to the test's engine. */
const PROBLEM = {
  position: '1r4k1/2q2ppp/8/8/8/8/5PPP/R2Q2K1 b - - 0 1',
  prevmove: 'b8c8',
  moves: 'a1a7 c7d6 d1d6',
  from_user_game_user_id: 3,
  from_user_game_best_score: 450,
  from_user_game_played_move: 'h2h3',
  from_user_game_played_line: 'h2h3 h7h6',
  from_user_game_played_score: -20,
};

/** Answers when the test says so, and at once what it has answered before. */
class FakePanel extends HTMLElement {
  /**
   * Each position searched, in order. The first is the start of the problem, and the last is the
   * one that `answer` serves.
   */
  readonly asked: string[] = [];
  private readonly _known = new Map<string, AnalysedLine[]>();
  /**
   * Holds one handler for each name, which is enough because `HiddenEngine` registers each name
   * once per panel.
   */
  private readonly _handlers = new Map<string, (news: never) => void>();

  _init(): void {}
  destroy(): void {}

  on(name: string, take: (news: never) => void): void {
    this._handlers.set(name, take);
  }

  fire(name: string, news: object): void {
    this._handlers.get(name)?.(news as never);
  }

  requestOpponentLine(fen: string): void {
    this.asked.push(fen);
    const bestMoves = this._known.get(fen);
    // Answers during the call, as the panel's contract allows. This tests that callers are ready
    // for an answer before they ask.
    if (bestMoves) this.fire('tacticMoves', { bestMoves, fen });
  }

  /** Gives lines such as "450 d1d7 c8f8" or "mate2 d1d7" for the position asked about last. */
  answer(...lines: string[]): void {
    this.answerFor(this.asked.at(-1) as string, ...lines);
  }

  answerFor(fen: string, ...lines: string[]): void {
    const bestMoves = lines.map((text) => {
      const [score = '', ...pv] = text.split(' ');
      // "mate2 d1d7" becomes a mate with score 2 and the line d1d7. Scores are from the view of
      // the side to move in the position, so after a move by White a good result for White is
      // negative.
      return { isMate: score.startsWith('mate'), score: Number(score.replace('mate', '')), pv, depth: 20 };
    });
    // Kept before the event is fired, because the handler may ask about the same position again
    // during the event. An empty answer stands for an interruption and isn't kept, or the next
    // search would be interrupted too.
    if (bestMoves.length > 0) this._known.set(fen, bestMoves);
    this.fire('tacticMoves', { bestMoves, fen });
  }
}
// `HiddenEngine` creates this tag by name, so the definition here decides which class it gets.
customElements.define('analysis-panel', FakePanel);

async function open(conf?: ProblemScreenConfig): Promise<{ solver: ScreenDriver; engine: FakePanel }> {
  const solver = await ScreenDriver.open('tactics', conf);
  await solver.load(PROBLEM);
  // The panel is made for the first question, which is asked when the problem has loaded. Before
  // that there is nothing to find.
  return { solver, engine: document.querySelector('analysis-panel') as FakePanel };
}

/**
 * Also false if there is no spinner in the page.
 */
const isBusy = () => document.querySelector<CircularProgressElement>(SPINNER)?.closed === false;

/** The lines beside the solver's moves, as they show while they are folded. */
function shownLines(): string[] {
  const heads = [...document.querySelectorAll(`${MOVES} .ov-variation-first-move`)];
  return heads.map((head) => head.textContent.trim().replace(/\s+/g, ' '));
}

test('a move that comes before its analysis waits on the board, and so does the next', async () => {
  const { solver, engine } = await open();
  // The second move isn't taken, because the first is still waiting to be judged.
  await solver.play('a1a7 d1d3');
  expect([solver.text(MOVES), isBusy()]).toEqual(['1.Ra7', true]);
  engine.answer('450 a1a7 c7d6 d1d6', '20 h2h3 h7h6');
  expect([solver.text(MOVES), isBusy()]).toEqual(['1.Ra7Qd6', false]);
  // After the reply, the engine is asked about the new position on the board, where the user is to
  // move next.
  expect(engine.asked.at(-1)).toBe(solver.screen.board.toFen());
  expect(solver.sent('mark')).toEqual([]);
});

test('a solver who waits for the engine learns what is missing, and one who thinks does not', async () => {
  const { solver, engine } = await open();
  const reason = 'Offline';
  // Nobody has moved, so the spinner is off and the reason stays hidden. The same news is shown
  // below, once a move waits.
  engine.fire('tacticMovesLate', { reason });
  expect(solver.text('.ov-wait-reason')).toBe('');
  await solver.play('a1a7');
  engine.fire('tacticMovesLate', { reason });
  expect(solver.text('.ov-wait-reason')).toBe(reason);
  engine.answer('450 a1a7 c7d6 d1d6');
  expect(solver.text('.ov-wait-reason')).toBe('');
});

test('a good move is followed in its own line, and one that is not good enough is taken back', async () => {
  const { solver, engine } = await open();
  // Against 450, a move may lose 65 and be correct, or 200 and be followed. 380 loses 70 and is
  // followed as an alternative, while 230 loses 220 and is taken back.
  engine.answer('450 a1a7 c7d6 d1d6', '380 a1a6 c7d6 d1d6', '230 a1a5 g7g6', '20 h2h3 h7h6');
  await solver.play('a1a5');
  expect([solver.text('problem-result'), solver.text(MOVES)]).toEqual(['1.Ra5:Tryagain', '']);
  await solver.play('a1a6');
  expect([solver.text('problem-result'), solver.text(MOVES)]).toEqual(['1.Ra6:FollowingALT', '1.Ra6Qd6']);
  solver.tap(GIVE_UP);
  // `ac` is 1: the move that was followed counts, and the one taken back doesn't.
  expect(solver.sent('mark')).toMatchObject([{ c: false, ac: 1 }]);
});

test.each([
  ['-430 c7d6 d1d6', 'goes on', []],
  ['-10 c7d6 d1d6', 'fails', [{ c: false, wm: 'd1e2|Qe2' }]],
])('a move that the engine had not looked at is judged by its own line: after %s it %s', async (line, _, marks) => {
  const { solver, engine } = await open();
  // The line for d1e2 isn't among these, so the engine has to look at the position after it.
  engine.answer('450 a1a7 c7d6 d1d6');
  await solver.play('d1e2');
  expect([solver.sent('mark'), isBusy()]).toEqual([[], true]);
  // Black is to move here, so the score is turned round: -430 is worth 430 to the user, close to
  // 450, and -10 is worth 10, which is below 100 and fails.
  engine.answer(line);
  expect(solver.sent('mark')).toMatchObject(marks);
});

test.each([
  [['10 d1d6 c8c1', '-300 h2h3 h7h6'], 0],
  [['10 d1d6 c8c1', '0 h2h3 h7h6'], 1],
])('a problem that looks solved goes on for the only good move: with %j there are %i results', async (lines, marks) => {
  const { solver, engine } = await open();
  engine.answer('20 a1a7 c7d6 a7a8');
  await solver.play('a1a7');
  // The reply is held back until the engine has compared the moves that would follow it.
  expect(solver.text(MOVES)).toBe('1.Ra7');
  // With 10 against -300 there is one good move, so the problem goes on and no mark is sent. With
  // 10 against 0 there is a choice, and the problem counts as solved.
  engine.answer(...lines);
  expect(solver.sent('mark')).toHaveLength(marks);
});

test('a perpetual check ends when it repeats a position', async () => {
  const { solver, engine } = await open();
  const position = 'qr4k1/6p1/8/7Q/8/8/6PP/7K b - - 0 1';
  await solver.load({ ...PROBLEM, position, prevmove: 'a8a7', moves: 'h5e8 g8h7 e8h5' });
  engine.answer('0 h5e8 g8h7 e8h5 h7g8', '-900 h2h3 a7a1');
  await solver.play('h5e8');
  // This answers the check for an only move. The reply is then played, and the next turn asks
  // about the same position and gets the answer at once.
  engine.answer('0 e8h5 h7g8 h5e8 g8h7', '-900 h2h3 a7a1');
  expect([solver.text(MOVES), solver.sent('mark')]).toEqual(['1.Qe8+Kh7', []]);
  // The reply h7g8 would bring back the position in which the problem began, so it ends here
  // without another question.
  await solver.play('e8h5');
  expect(solver.sent('mark')).toMatchObject([{ c: true }]);
});

test('a mate needs no engine', async () => {
  const { solver } = await open();
  await solver.load({
    ...PROBLEM,
    position: '6k1/1p3ppp/8/8/8/8/5PPP/R5K1 b - - 0 1',
    prevmove: 'b7b6',
    moves: 'a1a8',
  });
  await solver.play('a1a8');
  await solver.answer('mark', { correct: true, problem_id: 7 });
  // The mate is scored from the board, as the engine has given no answer. The other line comes
  // from the problem's own data, where -20 centipawns shows as -0.20.
  expect([shownLines(), isBusy()]).toEqual([['mate 1 1. Ra8#', 'GAME MOVE -0.20 1. h3'], false]);
});

test('after a move that was taken back the engine looks ahead again', async () => {
  const { solver, engine } = await open();
  engine.answer('450 a1a7 c7d6 d1d6');
  // The second question is the look ahead: the position after a1a7 and the reply c7d6.
  const [, ahead] = engine.asked;
  await solver.play('a1a5');
  // 230 for the user is 220 short of 450, so the move is taken back.
  engine.answer('-230 g7g6 d1d6');
  expect([solver.text('problem-result'), engine.asked.at(-1)]).toEqual(['1.Ra5:Tryagain', ahead]);
});

test('an engine that was interrupted has judged nothing, and is asked again', async () => {
  const { solver, engine } = await open();
  await solver.play('a1a7');
  engine.answer();
  // The engine isn't asked again at once. The spinner stays on during the pause of five seconds.
  expect([engine.asked.length, isBusy()]).toEqual([1, true]);
  await solver.wait(5000);
  engine.answer('450 a1a7 c7d6 d1d6');
  expect(solver.text(MOVES)).toBe('1.Ra7Qd6');
});

test('the reply comes where the problem stands, wherever the solver looks', async () => {
  const { solver, engine } = await open();
  await solver.play('a1a7');
  // Two steps back leave the board away from the move that is being judged. The reply has to
  // return to that move first.
  solver.screen.board.moveList?.backMove();
  solver.screen.board.moveList?.backMove();
  engine.answer('450 a1a7 c7d6 d1d6');
  expect(solver.text(MOVES)).toBe('1.Ra7Qd6');
  expect(solver.screen.board.toFen()).toBe(engine.asked.at(-1));
});

test('an answer that comes after the end touches neither the result nor the next problem', async () => {
  const { solver, engine } = await open();
  await solver.play('d1e2');
  solver.tap(GIVE_UP);
  // The start of the first problem. The second one has another opening move, so its positions
  // differ.
  const [late] = engine.asked;
  await solver.answer('mark', { correct: false, problem_id: 7 });
  await solver.load({ ...PROBLEM, prevmove: 'b8d8' });
  await solver.play('d1e2');
  // Taken as an answer to the second problem, -500 would fail the move and send another mark. The
  // one mark expected is from giving up.
  engine.answerFor(late as string, '450 a1a7 c7d6', '-500 d1e2 c7c1');
  expect(solver.sent('mark')).toHaveLength(1);
});

test('who gives up sees what every move was worth, once that is known', async () => {
  const { solver, engine } = await open();
  const giveUp = async () => {
    solver.tap(GIVE_UP);
    await solver.answer('mark', { correct: false, problem_id: 7 });
  };
  await giveUp();
  // The lines for the start are still pending, so the solution waits and the spinner shows it.
  expect([shownLines(), isBusy()]).toEqual([[], true]);
  await solver.play('d1d3 c7d7'); // he can't wait
  engine.answer('450 a1a7 c7d6 d1d6', '380 a1a6 c7d6', '230 a1a5 g7g6', '-300 d1e2 g7g6');
  // The labels follow the verdicts against 450: 380 would have been followed and 230 taken back.
  // The move worth -300 would have failed, and has no label.
  const lines = ['+4.50 1. Ra7', 'FOLLOW +3.80 1. Ra6', 'TRY AGAIN +2.30 1. Ra5', '-3.00 1. Qe2'];
  expect([shownLines(), isBusy()]).toEqual([[...lines, 'GAME MOVE -0.20 1. h3'], false]);
  // The line ends with the best move, and not with those played during the wait.
  expect(solver.screen.board.moveList?.moveList.getLastMove().toLALG()).toBe('a1a7');
});

test('after a retry the engine answers at once, and the solution has the lines for every move', async () => {
  const { solver, engine } = await open();
  engine.answer('450 a1a7 c7d6 d1d6', '-20 h2h3 h7h6');
  await solver.play('h2h3');
  await solver.answer('mark', { correct: false, problem_id: 7 });
  expect(shownLines()).toEqual(['+4.50 1. Ra7', 'GAME MOVE -0.20 1. h3']);
  solver.tap('.ov-tactics-retry-button');
  // The start position was answered in the first attempt. The fake knows it, so the move is judged
  // without a new `answer`.
  await solver.play('a1a7');
  expect(solver.text(MOVES)).toBe('1.Ra7Qd6');
  engine.answer('900 d1d6 g7g6', '0 h2h3 h7h6');
  await solver.play('d1d6');
  // 900 and 890 are both good, so there is no only move left to find and the problem is solved.
  engine.answer('900 d6d7 h7h6', '890 a7b7 h7h6');
  expect(solver.text('problem-result')).toBe('check');
  expect(shownLines()).toEqual(['+4.50 1. Ra7', 'GAME MOVE -0.20 1. h3', '+9.00 2. Qxd6', '0.00 2. h3']);
});

test('who gives up while the engine is interrupted sees what is known from the game', async () => {
  const { solver, engine } = await open();
  engine.answer();
  // During the pause no question is pending, so the solution doesn't wait. Its lines come from the
  // scores stored with the problem, 450 and -20.
  solver.tap(GIVE_UP);
  await solver.answer('mark', { correct: false, problem_id: 7 });
  expect(shownLines()).toEqual(['+4.50 1. Ra7', 'GAME MOVE -0.20 1. h3']);
});

test('a problem that is viewed shows the best line and the one from the game', async () => {
  const solver = await ScreenDriver.open('tactics', { viewingOnly: true, problemId: 7 });
  await solver.answer('get', { problemInfo: { problem_id: 7, ...PROBLEM } });
  expect(shownLines()).toEqual(['+4.50 1. Ra7', 'GAME MOVE -0.20 1. h3']);
  expect(solver.text(MOVES)).toMatch(/^1\.Ra7.*1\.\.\.Qd62\.Qxd6$/);
  // The board shows a position in which the solver's side is to move.
  expect(solver.screen.board.toMove()).toBe(WHITE);
});

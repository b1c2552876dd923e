/*
 * Checks how a move list is rebuilt from the history of guesses, and how a book's annotated copy
 * is merged into it. Each test starts from a new sample game, because the rebuilding moves the
 * solution forward to the next guess. The results are mostly compared as PGN, which shows moves,
 * comments and the order of variations at once. The lines of master, user and engine are checked
 * with their classes.
 */
import { expect, test } from 'vitest';
import type { Move } from '../../chess/move.ts';
import { allNodes } from '../../chess/move-list-search.ts';
import { withAnnotation } from './book-annotation.ts';
import { moveHeader } from './comment-headers.ts';
import type { GtmHistoryMove } from './records.ts';
import { rebuildMoveList } from './review.ts';
import { guess, spanishGame, VIEW, verdict } from './test-samples.ts';

/**
 * The second guess of the sample game. The master's +0.30 is below the best +0.35, so he doesn't
 * share the engine's line unless a case overrides `best_eval`. Each test adds the `move_lalg` of
 * the user itself.
 */
const KNIGHT = { gm_move_lalg: 'g1f3', best_eval: verdict(35), gm_eval: verdict(30), score: 0.5 };

/**
 * The solution is returned along with the list so that a test can see which move is to be guessed
 * next.
 */
function rebuild(history: GtmHistoryMove[], { forReview = true, skippedOpening = 0 } = {}) {
  const solution = spanishGame();
  return { solution, ...rebuildMoveList(solution, history, { skippedOpening, forReview, view: VIEW }) };
}

/** The lines beside a move, each with its classes. */
const linesBeside = (move?: Move) =>
  move?.variations?.map((head) => `${head.preCommentArray} ${head.toSAN()} ${head.classes?.join(' ')}`);

// After two guesses the list also holds the reply 2...Nc6, so the solution waits at Bb5. A wrong
// guess such as 2.f3 becomes a variation with its own verdict, beside the master's move.
test('a resumed game ends at the next guess, with the verdicts on what was played', () => {
  const played = { ...KNIGHT, move_lalg: 'f2f3', played_eval: verdict(-60) };
  const { solution, moveList, shown } = rebuild([guess(), guess(played)], { forReview: false });
  expect(moveList.toPGN()).toBe('{ (+0.31) } 1.e4 e5 { (+0.30) } 2.Nf3 ( { (-0.60) } 2.f3 ) 2...Nc6');
  expect(moveList.getMoveForPly(2).variations).toMatchObject([{ disableFolding: true }]);
  // The list stands at the first move, although the solution has already advanced to the next
  // guess.
  expect(moveList.getCurrentMove()).toBe(moveList.getFirstMove());
  expect(solution.next.toSAN()).toBe('Bb5');
  // The keys equal the number of half-moves played after each reply: 2 after 1...e5 and 4 after
  // 2...Nc6.
  expect(Object.keys(shown)).toEqual(['2', '4']);
});

// One skipped half-move covers only 1.e4. The reply 1...e5 is played as well, because the list has
// to end where the user is to move.
test('a skipped opening is played up to the first guess', () => {
  const { solution, moveList } = rebuild([], { skippedOpening: 1 });
  expect([moveList.toPGN(), solution.next.toSAN()]).toEqual(['1.e4 e5', 'Nf3']);
});

// Those who agree share a line, so there are at most three. The stored evaluations decide who has
// the best move, but the text takes its verdict from the solution, which explains the depth of 10
// for a3. Only a line that the user owns gets a class for the score. An impossible move yields no
// line for him at all.
test.each<[string, Partial<GtmHistoryMove>, string[]]>([
  [
    'the user plays the best move of the engine',
    { ...KNIGHT, move_lalg: 'b1c3', played_eval: verdict(35) },
    [
      'MASTER: +0.30 (depth:12) Nf3 ov-gtm-line-master',
      'PLAYED/ENGINE: +0.35 (depth:12) Nc3 ov-gtm-line-played-best ov-gtm-score-medium-review',
    ],
  ],
  [
    'all three differ',
    { ...KNIGHT, move_lalg: 'f2f3', played_eval: verdict(-60) },
    [
      'MASTER: +0.30 (depth:12) Nf3 ov-gtm-line-master',
      'PLAYED: -0.60 (depth:12) f3 ov-gtm-line-played ov-gtm-score-medium-review',
      'ENGINE: +0.35 (depth:12) Nc3 ov-gtm-line-best',
    ],
  ],
  [
    'the user plays the move of the master, which is not the best',
    { ...KNIGHT, move_lalg: 'g1f3', played_eval: verdict(30), score: 0.9 },
    [
      'MASTER/PLAYED: +0.30 (depth:12) Nf3 ov-gtm-line-master-played ov-gtm-score-good-review',
      'ENGINE: +0.35 (depth:12) Nc3 ov-gtm-line-best',
    ],
  ],
  [
    'the master plays the best move, and the user one that the engine has not judged',
    { ...KNIGHT, best_eval: verdict(30), move_lalg: 'a2a3', played_eval: verdict(0), score: 0.1 },
    [
      'MASTER/ENGINE: +0.30 (depth:12) Nf3 ov-gtm-line-master-best',
      'PLAYED: 0.00 (depth:10) a3 ov-gtm-line-played ov-gtm-score-bad-review',
    ],
  ],
  [
    'the user has played an impossible move',
    { ...KNIGHT, best_eval: verdict(30), move_lalg: 'e7e8q' },
    ['MASTER/ENGINE: +0.30 (depth:12) Nf3 ov-gtm-line-master-best'],
  ],
])('shows whose lines they are when %s', (_, fields, lines) => {
  const { moveList } = rebuild([guess(), guess(fields)]);
  expect(linesBeside(moveList.getFirstMove())).toEqual([
    'MASTER/PLAYED/ENGINE: +0.31 (depth:12) e4 ov-gtm-line-master-played-best ov-gtm-score-good-review',
  ]);
  // Plies count from 0 here, so 2 is the master's 2.Nf3, where the second guess was made.
  expect(linesBeside(moveList.getMoveForPly(2))).toEqual(lines);
  expect(moveList.getLastMove().toSAN()).toBe('Nc6');
});

// The rebuilt list ends at 1...e5, and the book extends the main line with 2.Nf3. The guess's line
// must come before 1.d4, the book's own variation.
test('a game from a book shows the lines of the guesses before those of the book', () => {
  const { moveList } = rebuild([guess()]);
  const annotated = withAnnotation(moveList, '1. e4 {Best.} (1. d4 d5 (1... Nf6)) e5 2. Nf3 *');
  expect(annotated.toPGN()).toBe(
    '1.e4 { Best. } ( { MASTER/PLAYED/ENGINE: +0.31 (depth:12) } 1.e4 e5 2.Nf3 ) ( 1.d4 d5 ( 1...Nf6 ) ) 1...e5 2.Nf3',
  );
  const heads = allNodes(annotated.getFirstMove()).filter((move) => move.isVariationHead);
  // The first head is the guess's line, the other two are 1.d4 and the nested 1...Nf6. Only the
  // book's variations have folding disabled, and only the guess's line has the class of a scored
  // move.
  expect(heads.map((head) => [head.disableFolding, head.classes?.at(-1)])).toEqual([
    [undefined, 'ov-gtm-score-move'],
    [true, undefined],
    [true, undefined],
  ]);
  expect(annotated.getFirstMove().classes).toEqual(['ov-gtm-anno-move']);
});

// Up to 1...e5 the book's comments replace the verdicts, so the (+0.31) before 1.e4 is gone.
// Behind that the rebuilt moves remain, with their (+0.30).
test('a book that stops early leaves the rest of the game as it is', () => {
  const { moveList } = rebuild([guess(), guess({ ...KNIGHT, move_lalg: 'g1f3' })], { forReview: false });
  const annotated = withAnnotation(moveList, '1. e4 e5 {Equal.} *');
  expect(annotated.toPGN()).toBe('1.e4 e5 { Equal. } { (+0.30) } 2.Nf3 Nc6');
  expect(annotated.getLastMove().getPlyNumber()).toBe(4);
});

// The first annotation has an impossible move, the second belongs to a different game. In both
// cases the very same list comes back, not a copy.
test.each(['1. Kd8 *', '1. d4 d5 *'])('the annotation "%s" changes nothing', (pgn) => {
  const { moveList } = rebuild([guess()]);
  expect(withAnnotation(moveList, pgn)).toBe(moveList);
});

// Here 0 stands for the whole game and the first move is 1, unlike `getMoveForPly`, which starts
// with the first move at 0.
test('names what comments are about', () => {
  expect([0, 1, 2, 3].map((ply) => moveHeader(spanishGame(), ply))).toEqual(['Entire Game', '1.e4', '1...e5', '2.Nf3']);
});

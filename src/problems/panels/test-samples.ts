/*
 * Supplies fixed records for tests: two problems, a source game, wrong moves, past attempts and
 * the results of a session. The lists of mistakes and results are mapped from short tuples, so a
 * row names what differs and the mapping adds the rest. `RESULTS` takes its position from
 * `TACTIC`, which therefore has to be defined before it. Among the values are a rating type
 * without attempts and a right answer that still lost rating, cases that the views treat
 * differently.
 */
import type { ProblemSource } from '../problem-messages.ts';
import type { ProblemRecord } from '../records.ts';
import type { Mistake, PastAttempt, SessionResultPoint } from './panel-records.ts';

/**
 * Builds the figures of one rating type. The last two arguments are easy to swap: first the
 * attempts, then the correct ones. With 240 and 131 the details show an accuracy of 55%, with 812
 * and 566 one of 70%. With no attempts the type is left out of the list of other ratings.
 * `ENDGAME` spreads the result and adds its averages for moves and score.
 */
const stats = (rating_subtype: number, problem_set_name: string, rating: number, done: number, correct: number) => ({
  rating_subtype,
  problem_set_name,
  rating,
  av_seconds: 81,
  number_done: done,
  number_correct: correct,
});

/** A tactic of the blitz set, just solved. */
export const TACTIC: ProblemRecord = {
  problem_id: 40217,
  problem_type: 0,
  problem_rating_type: 0,
  ratings: [
    stats(0, 'Blitz', 1610.4, 240, 131),
    stats(1, 'Standard', 1485.2, 812, 566),
    stats(40692, 'Mixed', 1500, 0, 0),
  ],
  newRating: 1608.3,
  rating_change: -2.1,
  active: true,
  position: '3r2k1/pp4pp/7N/8/8/1Q6/3q1PPP/6K1 b - - 0 31',
};

/** An endgame that has taken another's place and has been replaced itself. */
export const ENDGAME: ProblemRecord = {
  problem_id: 100_007,
  problem_type: 1,
  problem_rating_type: 128803,
  ratings: [{ ...stats(790, 'Practice', 1320, 3, 2), av_num_moves: 14.26, av_total_subopt: 1.75, av_score: 0.873 }],
  active: false,
  replaces: 100_003,
  replaced_by: 100_009,
};

/** A game between two users. */
export const SOURCE = {
  sourceGame: {
    game_id: 77,
    white: String.raw`Anna\20O\27Neil`,
    elowhite: 1912,
    black: 'bert',
    date: '1999.??.??',
    site: 'Online',
    event: 'Evening game',
    opening_name: 'Sicilian Defence::Najdorf',
    eco: 'B90',
    result: 'd',
    toMove: 'w',
  },
} satisfies ProblemSource;

/** Wrong moves at a problem's first two moves. */
export const MISTAKES = (
  [
    [1, 'Qxb7', 214],
    [1, 'Nf7+', 96],
    [2, 'exd8=Q+', 3],
  ] as const
).map(
  ([move_num, movepgn, count]): Mistake => ({
    move_num,
    to_move: 'w',
    movepgn,
    number_mistakes: count,
    blitz_total_rating: 3177.9,
    blitz_number_ratings: 2,
    standard_total_rating: 1611 * (count - 2),
    standard_number_ratings: count - 2,
    mixed_total_rating: 0,
    mixed_number_ratings: 0,
  }),
);

/** One attempt of each outcome. */
export const HISTORY: PastAttempt[] = [
  { timestamp: '2024-12-24T18:30', correct: true, rating_change: 7.44, seconds: 14, problem_type: 0 },
  { timestamp: '2024-03-09T23:00', correct: true, rating_change: -1.2, seconds: 3725, problem_type: 0 },
  {
    timestamp: '2024-01-05T09:07',
    correct: false,
    rating_change: -12,
    seconds: 65,
    problem_type: 0,
    wrong_move: 'e2e4|e4',
    wrong_move_num: 3,
    tomove: 'b',
  },
];

/** Five results: two wrong, and one that was right but too slow. */
export const RESULTS = (
  [
    [true, 8, 1508, 10],
    [false, -9, 1499, 21],
    [true, -0.5, 1498.5, 60],
    [true, 12, 1510.5, 5],
    [false, -7, 1503.5, 30],
  ] as const
).map(
  ([correct, change, rating, seconds], i): SessionResultPoint => ({
    correct,
    change,
    rating,
    seconds,
    av_seconds: 21,
    problem_id: 101 + i,
    problem_rating: 1500,
    startPosition: TACTIC.position,
  }),
);

// What each panel should tell, worked out in another way than the service does: for its tests.
import { Chess } from 'chess.js';
import { DAY, MINUTE } from '../../src/foundation/time/units.ts';
import { EndgameTypes } from '../../src/stats/endgame-types.ts';
import type { Data } from '../answers.ts';
import { Endgames } from '../endgames/endgames.ts';
import { findOpening } from '../explorer/openings.ts';
import type { Guess } from '../masters/attempts.ts';
import type { Attempt } from '../problems/solvers.ts';
import { Tactics } from '../problems/tactics.ts';
import type { Store } from '../storage/store.ts';
import type { GameRecord } from '../xmpp/games/game.ts';

/**
 * Their offsets differ on purpose-worthy points: Kathmandu is 5:45 ahead of UTC, and Lord Howe
 * shifts its clocks by only half an hour. The clocks below are made from this list, so for a zone
 * that isn't in it `dayOf` gives an empty text and `hourOf` gives NaN.
 */
export const ZONES = ['Europe/Berlin', 'America/New_York', 'Australia/Lord_Howe', 'Asia/Kathmandu'];

/** What the service keeps of a user. */
export interface Past {
  /**
   * Compared with `white` of each game to find the user's side.
   */
  name: string;
  /**
   * Oldest first: the counts take the last element as the user's present state, and candles take
   * the first one of a week as its beginning.
   */
  attempts: Attempt[];
  /** The service got the attempts of users with a higher wave later, whenever they were made. */
  wave: number;
  /**
   * Oldest first, like the attempts. Each must be a game of this user, because `playedBy` takes
   * whoever isn't White for Black.
   */
  games: GameRecord[];
  guesses: Guess[];
}

/**
 * Shared by all counts and set by `readProblems`. Before that, each lookup of a problem would
 * throw.
 */
let tactics: Tactics;
let endgames: Endgames;

/** Call it before anything is counted: the attempts tell only the problems' ids. */
export function readProblems(store: Store): { tactics: Tactics; endgames: Endgames } {
  [tactics, endgames] = [new Tactics(store), new Endgames(store)];
  return { tactics, endgames };
}

type Rows = readonly Attempt[];

/**
 * The sum of no values is 0, while `average` gives null for them, so that a panel never gets NaN
 * from a division by zero.
 */
const total = (values: number[]) => values.reduce((sum, value) => sum + value, 0);
const average = (values: number[]) => (values.length ? total(values) / values.length : null);
const solved = (rows: Rows) => rows.filter(({ correct }) => correct).length;
/** The average opponent, and 400 points more for winning all, or less for losing all. */
const worth = (opponents: number[], points: number) =>
  opponents.length ? (average(opponents) as number) + 800 * (points / opponents.length - 0.5) : null;
/**
 * A problem counts as an opponent, and solving it as a win. With problems of 1500 and 1600, one
 * solved gives 1550 + 800 * (0.5 - 0.5) = 1550, and both solved give 1950.
 */
const strength = (rows: Rows) =>
  worth(
    rows.map(({ problemRating }) => problemRating),
    solved(rows),
  );

/**
 * Groups rows by the text of their key. Groups stand in the order in which their keys first
 * appear, and rows keep their order within a group. Keys come back as text, so callers turn them
 * into numbers again; an array as key becomes its elements with commas between them.
 */
function split<Row>(rows: readonly Row[], keyOf: (row: Row) => unknown): [string, Row[]][] {
  const parts: Record<string, Row[]> = {};
  for (const row of rows) {
    // The letter keeps the order of the groups. Without it, keys such as "14" and "9" would be
    // integer keys of an object, which JavaScript lists by size and before all others.
    const key = `k${keyOf(row)}`;
    parts[key] = [...(parts[key] ?? []), row];
  }
  return Object.entries(parts).map(([key, part]) => [key.slice(1), part]);
}

/**
 * The Swedish format writes "2024-03-05 14:07:09", so the day and the hour can be cut out at fixed
 * places, and days compare as text in the order of time. The formatters are made once, because
 * making one is much slower than using it.
 */
const clocks = new Map(
  ZONES.map((timeZone) => [
    timeZone,
    new Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short', timeStyle: 'medium' }),
  ]),
);
export const dayOf = (at: number, zone: string) => clocks.get(zone)?.format(at).slice(0, 10) ?? '';
const hourOf = (at: number, zone: string) => Number(clocks.get(zone)?.format(at).slice(11, 13));
/**
 * The Monday that begins the week of a moment, as the zone's calendar has it. Sunday 2024-03-10
 * goes back six days to 2024-03-04, and a Monday stays as it is.
 */
function mondayOf(at: number, zone: string): string {
  // From here on the local day is treated as a day in UTC, which has no summer time, so that each
  // step back is exactly one date.
  const date = new Date(`${dayOf(at, zone)}T12:00Z`);
  while (date.getUTCDay() !== 1) date.setUTCDate(date.getUTCDate() - 1);
  return date.toISOString().slice(0, 10);
}

/** When a day begins in a zone, or one so many days later. */
export function midnight(day: string, zone: string, later = 0): Date {
  // Days are added in UTC, where each has 24 hours. In the zone itself, a day on which the clocks
  // change would put the result an hour off.
  const wanted = new Date(Date.parse(day) + later * DAY).toISOString().slice(0, 10);
  // Early enough for any zone, as none is a whole day ahead of UTC. The zone has to be one of
  // ZONES: without a clock, the next loop would not end.
  let at = Date.parse(wanted) - DAY;
  // Half-hour steps find some moment at the beginning of the day, and quarters then go back to its
  // first one. For Kathmandu the first loop stops at 18:30 UTC, which is 0:15 there, and the
  // second goes back to 18:15, which is midnight.
  while (dayOf(at, zone) < wanted) at += 30 * MINUTE;
  while (dayOf(at - 15 * MINUTE, zone) === wanted) at -= 15 * MINUTE;
  return new Date(at);
}

/**
 * Keeps the order of the attempts, so the last row is also the latest one in this set.
 */
const inSet = (id: number, { attempts }: Past) => attempts.filter(({ setId }) => setId === id);
const tacticOf = ({ problemId }: Attempt) => tactics.find(problemId);
/**
 * A problem counts as taken from a game if it has either a source or an `own` entry.
 */
const isFromGame = (attempt: Attempt) => Boolean(tacticOf(attempt)?.source || tacticOf(attempt)?.own);
interface Solution {
  /** "w e2e4|e4" */
  solverMoves: string[];
  /**
   * Whether the position after the last move of the whole line is checkmate.
   */
  isMate: boolean;
}
/**
 * Solutions by problem id. Playing through a line is slow, and the same problem is asked for by
 * several attempts and several panels.
 */
const solutions = new Map<number, Solution>();

/**
 * Plays the line of a problem on a board to get the names of its moves. A problem that isn't
 * found, or has no moves, gives no solver moves and no mate, and isn't remembered.
 */
function solutionOf({ problemId }: Attempt): Solution {
  const { startPosition, moves = '', toMove } = tactics.find(problemId) ?? {};
  const known = solutions.get(problemId);
  if (known || !moves) return known ?? { solverMoves: [], isMate: false };
  const board = new Chess(startPosition);
  // The moves have to be played in order on the one board, since a short name such as "Nf3"
  // depends on the position. A mate is written like a check, so that the same move counts as one
  // in the heat map whether it mates or not.
  const played = moves.split(' ').map((lalg) => `${toMove} ${lalg}|${board.move(lalg).san.replace('#', '+')}`);
  // The solver moves first, so his moves have the even places. This also drops the replies, which
  // got the solver's colour in front of them in the line above.
  const solution = { solverMoves: played.filter((_, i) => i % 2 === 0), isMate: board.isCheckmate() };
  solutions.set(problemId, solution);
  return solution;
}

/**
 * Tells for each attempt which try at its problem it was: attempts at problems 7, 9 and 7 get 1, 1
 * and 2. The attempt object itself is the key, so a lookup needs the same object and not an equal
 * one.
 */
const roundsOf = ({ attempts }: Past) =>
  new Map(
    attempts.map((one, i) => [
      one,
      attempts.slice(0, i + 1).filter(({ problemId }) => problemId === one.problemId).length,
    ]),
  );

/** A game from its user's side: his points are 1, 0.5 or 0. */
function playedBy({ name, games }: Past) {
  return games.map((game) => {
    // The one place where the side is decided. Points, ratings and verdicts below all follow from
    // it.
    const side = game.white === name ? 'white' : 'black';
    const { outcome, ratings, ratingDelta, moves, times, initTime, perMoveTime } = game;
    // Times come out in milliseconds and ratings as they are after the game. Whatever wasn't won
    // counts as half a point. The duration is the time that both clocks were given, less what is
    // left on them: with 300 seconds each, no increment, and 100 and 200 left, it is 600 - 300 =
    // 300. Of the verdicts, one for each ply, White keeps those at even places and Black those at
    // odd ones.
    return {
      ...{ side, at: Number(game.finishTime) * 1000, moves: moves.map(({ mv }) => mv) },
      points: outcome?.type === 'won' ? Number(outcome.side === side) : 0.5,
      rating: ratings[side] + (ratingDelta?.[side] ?? 0),
      change: ratingDelta?.[side] ?? 0,
      opponent: ratings[side === 'white' ? 'black' : 'white'],
      seconds: 2 * initTime + moves.length * perMoveTime - times.white - times.black,
      reason: { checkmate: 'checkmate', resigned: 'resign', 'out-of-time': 'time', 'draw-by-agree': 'drawByAgree' }[
        outcome?.reason ?? ''
      ],
      isBlitz: initTime === 300,
      verdicts: game.verdicts?.split(',').filter((_, i) => i % 2 === Number(side === 'black')),
    };
  });
}
type Played = ReturnType<typeof playedBy>;
/**
 * Always in the order wins, losses, draws. Callers take the counts by place, and some cut off the
 * third.
 */
const results = (games: { points: number }[]) =>
  [1, 0, 0.5].map((points) => games.filter((game) => game.points === points).length);
const performance = (games: Played) =>
  worth(
    games.map(({ opponent }) => opponent),
    total(games.map(({ points }) => points)),
  );

/**
 * One row for each week with a result: Monday, rating at the beginning, highest, lowest, and
 * rating at the end. Weeks without results are left out. The rows have to come oldest first.
 */
function candles(rows: readonly { at: number; rating: number; change: number }[], zone: string): (string | number)[][] {
  return split(rows, ({ at }) => mondayOf(at, zone)).map(([week, part]) => {
    // The rating before the first result of the week, got by taking back its change. If a week
    // brings +10 to 1510 and then -20 to 1490, the row is 1500, 1510, 1490, 1490.
    const first = (part[0]?.rating ?? 0) - (part[0]?.change ?? 0);
    // The beginning counts as well: in a week of losses only, it is the highest rating.
    const all = [first, ...part.map(({ rating }) => rating)].sort((a, b) => a - b);
    return [week, first, all.at(-1) ?? 0, all[0] ?? 0, part.at(-1)?.rating ?? 0];
  });
}

const solving = (rows: Rows) => ({
  cnt: rows.length,
  av_time_taken: average(rows.map(({ seconds }) => seconds)),
  solving_accuracy: rows.length ? solved(rows) / rows.length : null,
  perf_prob_rating: strength(rows),
  av_prob_rating: average(rows.map(({ problemRating }) => problemRating)),
});

/** The figures of some sets beside each other. */
const bySet = (rows: Rows, sets: Record<string, [string, number]>) =>
  Object.fromEntries(
    Object.entries(sets).flatMap(([averageName, [performanceName, id]]) => {
      // A set without attempts gives null for both of its figures, and its names still appear.
      const part = rows.filter(({ setId }) => setId === id);
      return [
        [averageName, average(part.map(({ problemRating }) => problemRating))],
        [performanceName, strength(part)],
      ];
    }),
  );
/**
 * For `bySet`: the key names the average rating of the problems, and the pair holds the name of
 * the performance and the id of the set.
 */
const TACTIC_SETS: Record<string, [string, number]> = {
  avg_std: ['std_perf', 1],
  avg_blitz: ['blitz_perf', 0],
  avg_mixed: ['mixed_perf', 40692],
};

/**
 * One row for each day and set that has attempts. The day has ten characters, so in the key
 * "2024-03-05 1" the id of the set begins at place 11. The month and the year are counted alike.
 */
function calendar({ attempts }: Past, zone: string): Data[] {
  return split(attempts, ({ at, setId }) => `${dayOf(at, zone)} ${setId}`).map(([key, part]) => ({
    calunit: key.slice(0, 10),
    problem_set_id: Number(key.slice(11)),
    total_seconds: total(part.map(({ seconds }) => seconds)),
    sum_correct: solved(part),
    sum_wrong: part.length - solved(part),
    sum_rating_change: total(part.map(({ change }) => change)),
    perf_prob_rating: strength(part),
  }));
}

/**
 * What ranking needs, of an attempt or a game. For attempts, `at` isn't the real time: each wave
 * adds 1e13 milliseconds, over 300 years, so that everything of a later wave comes after
 * everything of an earlier one. For games it is the time they finished.
 */
type Result = { at: number; rating: number };

/** Attempts in one set, each with a time that tells when it arrived. */
const arrivedIn = (id: number, past: Past): Result[] =>
  inSet(id, past).map(({ at, rating }) => ({ at: at + 1e13 * past.wave, rating }));

/** How many have a better rating at that time, and how many have one at all. */
function rankOf({ at, rating }: Result, everybody: readonly (readonly Result[])[]): [rank: number, players: number] {
  // Takes the last result that each user had by then, and nothing from users who had none. This
  // relies on each list being in the order of `at`.
  const latest = everybody.flatMap((results) => results.filter((one) => one.at <= at).slice(-1));
  // Equal ratings share a rank, as only better ones are counted: 1600, 1500 and 1500 give the
  // ranks 1, 2 and 2.
  return [latest.filter((other) => other.rating > rating).length + 1, latest.length];
}

/** Nothing for somebody who is alone. */
const sharesOf = ([rank, players]: [number, number]) => (players > 1 ? [rank / players] : []);

/** From the result on that makes a rating sure enough. */
function rankedFrom(first: number, own: readonly Result[], everybody: readonly (readonly Result[])[]): Data {
  // With `first` = 49, the first 48 results are left out.
  const sure = (results: readonly Result[]) => results.slice(first - 1);
  // The others are cut in the same way, so a user counts as a rival only from the moment his own
  // rating is sure enough.
  const others = everybody.map(sure);
  // Each rank is the one at the time of that result, compared with what the others had then, and
  // not with their ratings of today.
  const ranks = sure(own).map((result) => rankOf(result, others)[0]);
  const ratings = sure(own).map(({ rating }) => Math.round(rating));
  // An infinite time lets the latest result of everybody count, which gives the present rank.
  const [rank, players] = rankOf({ at: Number.POSITIVE_INFINITY, rating: own.at(-1)?.rating ?? 0 }, others);
  // Without results that are sure enough, the range is -1 to -1. `Math.min` of nothing would be
  // Infinity.
  const ends = (values: number[]) => (values.length ? [Math.min(...values), Math.max(...values)] : [-1, -1]);
  const [min_rating, max_rating] = ends(ratings);
  const [min_rank, max_rank] = ends(ranks);
  // Somebody who isn't ranked yet still learns how many others are, but has no rank. If fewer than
  // two users are ranked, all four fields are null instead; the range of ratings is told in either
  // case.
  const active = { active_rank: ranks.length ? rank : null, total_active: players, min_rank, max_rank };
  const none = { active_rank: null, total_active: null, min_rank: null, max_rank: null };
  return { ...(players > 1 ? active : none), min_rating, max_rating };
}

function ratingSummary(id: number, past: Past, everybody: Past[]): Data {
  // The figures use the attempts as they were made, and only the ranking uses the shifted times of
  // arrival.
  const rows = inSet(id, past);
  const others = everybody.map((one) => arrivedIn(id, one));
  return {
    rating: rows.at(-1)?.rating,
    ...rankedFrom(49, arrivedIn(id, past), others),
    number_done: rows.length,
    number_correct: solved(rows),
    total_seconds: total(rows.map(({ seconds }) => seconds)),
  };
}

/** What each panel should tell. Of records only the fields that stand here are compared. */
export const RECOUNTS: Record<string, (past: Past, zone: string, everybody: Past[]) => unknown[]> = {
  allRatings: (past) => {
    // A set appears only if it has attempts, and with the rating after the last of them.
    const sets = [0, 1, 40692, 789, 790, 128803].flatMap((id) => {
      const last = inSet(id, past).at(-1);
      return last ? [[`rating_1_${id}`, { rating: Math.round(last.rating) }]] : [];
    });
    const blitz = playedBy(past).filter(({ isBlitz }) => isBlitz);
    const speeds = blitz.length ? [['blitz', { rating: Math.round(blitz.at(-1)?.rating ?? 0) }]] : [];
    const guess = past.guesses.at(-1);
    return [
      Object.fromEntries([
        ...sets,
        ...speeds,
        ...(guess ? [['rating_5_0', { rating: Math.round(guess.rating) }]] : []),
      ]),
    ];
  },
  totals: ({ attempts }) => [
    {
      total_solving_time: total(attempts.map(({ seconds }) => seconds)),
      star_ratings_made: 0,
      comments_made: 0,
      tags_added: 0,
    },
  ],
  tacticsRating: (past, _, everybody) => [ratingSummary(1, past, everybody)],
  endgamesRating: (past, _, everybody) => [ratingSummary(790, past, everybody)],
  // The lines of ratings keep milliseconds, while `timeLine` gives whole seconds.
  ratingLine: (past) => inSet(1, past).map(({ at, rating }) => [at, rating]),
  endgamesLine: (past) => inSet(790, past).map(({ at, rating }) => [at, rating]),
  timeLine: ({ attempts }) => attempts.map(({ at, seconds }) => [Math.trunc(at / 1000), seconds]),
  calendarMonth: calendar,
  calendarYear: calendar,
  candles: (past, zone) => {
    // Split by the same key and from the same rows as in `candles`, so the week at place i belongs
    // to the candle at place i.
    const weeks = split(inSet(1, past), ({ at }) => mondayOf(at, zone));
    return candles(inSet(1, past), zone).map((candle, i) => {
      const part = weeks[i]?.[1] ?? [];
      // The average rating of the problems that were solved, or of those that were missed. Null if
      // there are none of that kind in the week.
      const ratings = (wanted: boolean) =>
        average(part.filter(({ correct }) => correct === wanted).map(({ problemRating }) => problemRating));
      const seconds = part.map((attempt) => attempt.seconds);
      const { solving_accuracy, perf_prob_rating, av_prob_rating } = solving(part);
      const rates = [ratings(true), ratings(false), solving_accuracy, perf_prob_rating];
      // The panel reads the columns by place: the five of the candle, the number of attempts, the
      // four rates, then average seconds, average problem rating and total seconds.
      return [...candle, part.length, ...rates, average(seconds), av_prob_rating, total(seconds)];
    });
  },
  // Ranges of a hundred points, named by both ends: a problem of 1543 counts in "1500-1599".
  distribution: ({ attempts }) =>
    split(attempts, ({ problemRating }) => problemRating - (problemRating % 100)).map(([from, part]) => [
      `${Math.round(Number(from))}-${Math.round(Number(from)) + 99}`,
      solved(part),
      part.length - solved(part),
    ]),
  scatter: ({ attempts }) => attempts.map(({ correct, problemRating, seconds }) => [correct, problemRating, seconds]),
  // The rating goes to the nearest hundred, but the time goes down to a multiple of 20 seconds,
  // and everything from 180 on is one field. A problem of 1560 that took 47 seconds is in the
  // field 1600, 40.
  accuracy3d: ({ attempts }) =>
    split(attempts, ({ problemRating, seconds }) => [
      Math.round(problemRating / 100) * 100,
      seconds >= 180 ? 180 : seconds - (seconds % 20),
    ]).map(([field, part]) => [...field.split(',').map(Number), solved(part) / part.length]),
  boardHeat: ({ attempts }) => {
    // Only solved attempts count, as only in these were the moves of the solution really played by
    // the user.
    const right = attempts.filter(({ correct }) => correct);
    // Each solver move of a solution becomes a row of its own, so an attempt counts once for every
    // move and weighs on the averages of each.
    const moves = right.flatMap((attempt) => solutionOf(attempt).solverMoves.map((key) => ({ key, attempt })));
    // The key "w e2e4|e4" is taken apart again, into the move with its name and the letter of the
    // side.
    return split(moves, ({ key }) => key).map(([key, part]) => [
      ...[key.slice(2), key[0], part.length, average(part.map(({ attempt }) => attempt.problemRating)), null],
      average(part.map(({ attempt }) => attempt.rating)),
    ]);
  },
  // Hours are those of the zone's clocks, so the same attempts fall into other rows in another
  // zone. Hours without attempts have no row.
  problemHours: ({ attempts }, zone) =>
    split(attempts, ({ at }) => hourOf(at, zone)).map(([hour, part]) => {
      const seconds = total(part.map((attempt) => attempt.seconds));
      const right = solved(part);
      return [
        Number(hour),
        0,
        right,
        part.length - right,
        seconds,
        part.length,
        strength(part),
        0,
        right / part.length,
      ];
    }),
  blitzRating: (past, _, everybody) => {
    // Used for the user and for everybody else, so that blitz games are ranked against blitz games
    // only.
    const blitzOf = (one: Past) => playedBy(one).filter(({ isBlitz }) => isBlitz);
    const games = blitzOf(past);
    const [wins, losses, draws] = results(games);
    const [white_wins, white_losses, white_draws] = results(games.filter(({ side }) => side === 'white'));
    const all = { number_played: games.length, wins, losses, draws, white_wins, white_losses, white_draws };
    // The ranking begins with the tenth game. Without any blitz game there is no row at all,
    // rather than one of noughts.
    return games.length
      ? [{ rating: games.at(-1)?.rating, ...all, ...rankedFrom(10, games, everybody.map(blitzOf)) }]
      : [];
  },
  gamesLine: (past) => playedBy(past).flatMap(({ isBlitz, at, rating }) => (isBlitz ? [[at, rating]] : [])),
  gameCandles: (past, zone) =>
    candles(
      playedBy(past).filter(({ isBlitz }) => isBlitz),
      zone,
    ),
  openingSummary: (past) => {
    const lists = ['white', 'black'].map((side) => {
      const named = playedBy(past).flatMap((game) => {
        const name = findOpening(game.moves)?.name;
        // Points are turned to White's view here, as the columns tell who won and not whether the
        // user did. A loss as Black is 1 - 0 = 1, a win for White. Games without a named opening
        // are left out.
        return game.side === side && name ? { name, points: side === 'white' ? game.points : 1 - game.points } : [];
      });
      // The most frequent come first, and ten of them stay. Sorting is stable, so openings with
      // equal counts remain in the order in which the user first played them.
      const lines = split(named, ({ name }) => name).sort(([, a], [, b]) => b.length - a.length);
      return lines.slice(0, 10).map(([name, part]) => {
        const [white_wins, black_wins, draws] = [1, 0, 0.5].map(
          (points) => part.filter((one) => one.points === points).length,
        );
        return { name, white_wins, black_wins, draws };
      });
    });
    return lists[0]?.length ? [{ white_openings: lists[0], black_openings: lists[1] }] : [];
  },
  // Only games as White count, and of these the first twelve plies.
  openingSunburst: (past) => {
    const moves = playedBy(past).flatMap(({ side, moves: played, points }) => {
      const board = new Chess();
      return side === 'black'
        ? []
        : played.slice(0, 12).map((lalg) => {
            // Read before the move is made, so the key holds the position in which it was played.
            // The en passant square and the count of halfmoves are left out of the key and don't
            // divide otherwise equal positions.
            const [men, turn, castling, , , number] = board.fen().split(' ');
            board.move(lalg);
            return { key: [lalg, number, men, turn, castling].join(), points };
          });
    });
    return split(moves, ({ key }) => key).map(([key, part]) => {
      // No part of the key has a comma in itself, so the first two pieces are the move and its
      // number.
      const [lalg, number] = key.split(',');
      // Wins and losses stand by themselves. Draws follow from the total.
      return [lalg, Number(number), part.length, ...results(part).slice(0, 2)];
    });
  },
  finishReasons: (past) =>
    split(playedBy(past), ({ reason }) => reason).map(([reason, part]) => [
      reason,
      part.length,
      ...results(part).slice(0, 2),
    ]),
  // Points and performance are the user's own, whichever side he had.
  gameHours: (past, zone) =>
    split(playedBy(past), ({ at }) => hourOf(at, zone)).map(([hour, part]) => {
      const seconds = total(part.map((game) => game.seconds));
      return [Number(hour), 0, ...results(part), seconds, part.length, performance(part)];
    }),
  guessingLine: ({ guesses }) => guesses.map(({ at, rating }) => [at, rating]),
  guessingScores: ({ guesses }) =>
    // Thirteen noughts would say nothing.
    Array.from({ length: guesses.length > 0 ? 13 : 0 }, (_, points) => {
      // A score goes to the nearest tenth, and everything above 1.2 counts as 12: 0.74 falls under
      // "7" and 1.5 under "12".
      return [String(points), guesses.filter(({ score }) => Math.min(12, Math.round(10 * score)) === points).length];
    }),
  gamesPlayedHistory: (past) =>
    playedBy(past).map(({ at, points, rating, opponent, change, seconds, moves, side }, i) => ({
      row_number: i + 1,
      ...{ finish_time: new Date(at), game_result: points, user_rating: rating, opponent_rating: opponent },
      ...{ playing_rating_change: change, game_duration: seconds, game_num_moves: moves.length, play_colour: side[0] },
    })),
  problemAttemptsHistory: ({ attempts }) =>
    attempts.map(({ at, problemId, setId, problemRating, rating, change, correct, seconds }, i) => ({
      row_number: i + 1,
      ...{ timestamp: new Date(at), prob_id: problemId, prob_type: setId, prob_rating: problemRating },
      ...{ user_rating: rating, rating_change: change, correct, seconds },
    })),
  // Row 1 holds all first tries, row 2 all second ones, and so on, over all sets together.
  problemAttemptRepeatsHistory: (past) => {
    const rounds = roundsOf(past);
    return split(past.attempts, (attempt) => rounds.get(attempt)).map(([round, part]) => ({
      repeat_num: Number(round),
      ...solving(part),
    }));
  },
  problemsGameMoveNumPerformance: ({ attempts }) =>
    split(attempts.filter(isFromGame), (attempt) => {
      // The sixth field of the position is the number of the move in the game.
      const { startPosition = '' } = tacticOf(attempt) ?? {};
      // Buckets of five moves, named by their first: moves 1 to 5 give 1, and move 7 gives 2 * 5 -
      // 4 = 6.
      return Math.ceil(Number(startPosition.split(' ')[5]) / 5) * 5 - 4;
    }).map(([bucket, part]) => ({ bucket: Number(bucket), ...solving(part) })),
  problemMotifPerformance: ({ attempts }) => {
    const names = new Set(attempts.flatMap((attempt) => tacticOf(attempt)?.motifs ?? []));
    return [...names].map((category_name) => {
      // An attempt counts for every motif of its problem, so the rows add up to more than the
      // number of attempts when problems have several.
      const part = attempts.filter((attempt) => tacticOf(attempt)?.motifs?.includes(category_name));
      // Attempts outside the three tactics sets. `sum_correct` and `sum_wrong` leave them out,
      // while `accuracy` is about all attempts with the motif.
      const others = part.filter(({ setId }) => ![0, 1, 40692].includes(setId));
      return {
        ...{ category_name, ...bySet(part, TACTIC_SETS), accuracy: solved(part) / part.length },
        ...{ sum_correct: solved(part) - solved(others), sum_correct_other: solved(others) },
        sum_wrong: part.length - solved(part) - (others.length - solved(others)),
        other_perf: strength(others),
      };
    });
  },
  // Grouped by the solver's moves only: a line of five plies that ends in mate is a mate in three.
  tacticsMateLengthPerformance: ({ attempts }) =>
    split(
      attempts.filter((attempt) => solutionOf(attempt).isMate),
      (attempt) => solutionOf(attempt).solverMoves.length,
    ).map(([length, part]) => ({
      ...{ mate_nummoves: Number(length), ...bySet(part, TACTIC_SETS) },
      ...{ perc_cor: solved(part) / part.length, sum_correct: solved(part), sum_wrong: part.length - solved(part) },
    })),
  customSetPerformance: (past) =>
    [2, 3].flatMap((problem_set_id) => {
      const rows = inSet(problem_set_id, past);
      // No other users are given, so the ranks are null and only the range of ratings and the time
      // are used. The range is -1 to -1 until the set has 49 attempts.
      const {
        rating = 0,
        min_rating,
        max_rating,
        total_seconds,
      } = ratingSummary(problem_set_id, past, []) as Record<string, number>;
      const range = { min_rating, max_rating };
      return rows.length
        ? {
            problem_set_id,
            rating: Math.round(rating),
            ...range,
            total_seconds,
            lastplayed: rows.at(-1)?.at,
            sum_correct: solved(rows),
          }
        : [];
    }),
  endgameTypePerformance: ({ attempts }) =>
    split(
      attempts.filter(({ type }) => type === 1),
      ({ problemId }) => {
        // Only the placement of the men is needed. Its digits and slashes drop out when the
        // letters are matched.
        const men = endgames.find(problemId)?.startPosition.split(' ')[0] ?? '';
        // Capitals are White's men and small letters Black's. Once separated, both are written
        // small, as in the names of the types.
        const sides = [/[A-Z]/g, /[a-z]/g].map((letters) => [...(men.match(letters) ?? [])].join('').toLowerCase());
        const sorted = sides.map((side) =>
          [...side].sort((a, b) => 'kqrbnp'.indexOf(a) - 'kqrbnp'.indexOf(b)).join(''),
        );
        // The stronger side may be either colour, so both orders are tried. With king and pawn
        // against king and rook, these are "kpkr" and "krkp". The first text has to be joined
        // before `reverse`, which turns the array itself round.
        return [sorted.join(''), sorted.reverse().join('')].find((name) => EndgameTypes.endgameTypes.includes(name));
      },
    ).map(([endgame_name, part]) => ({
      ...{ endgame_name, accuracy: solved(part) / part.length, sum_correct: solved(part) },
      ...bySet(part, {
        avg_theory: ['theory_perf', 789],
        avg_practice: ['practice_perf', 790],
        avg_benchmark: ['benchmark_perf', 128803],
      }),
    })),
  bookProblemAttempts: (past) =>
    past.name === 'demo'
      ? [1, 2].map((content_id) => ({ content_id, ...solving(inSet(1_000_000 + content_id, past)) }))
      : [],
};

/** White's men less Black's, in pawns. */
function leadIn(fen: string): number {
  // Kings, digits and slashes aren't in the list of letters and count 0, so the starting position
  // gives 0.
  const men = [...(fen.split(' ')[0] ?? '')];
  return total(men.map((man) => [1, 3, 3, 5, 9, -1, -3, -3, -5, -9]['PNBRQpnbrq'.indexOf(man)] ?? 0));
}

/** Centipawns that a move has lost. A mate is worth more than anything else. */
function lossIn(verdict: string): number {
  // "#3" becomes 1e9 and "#-3" becomes -1e9, whatever the distance to the mate.
  const worthOf = (text = '') => (text.startsWith('#') ? 1e9 * (text[1] === '-' ? -1 : 1) : Number(text));
  const [best, played] = verdict.split(' ');
  // Held between 0 and 1200, so that one missed mate can't outweigh a whole game. "35 -80 4" gives
  // 115, and "#3 50 2" gives 1200.
  return Math.min(1200, Math.max(0, worthOf(best) - worthOf(played)));
}

/** The figures over all rows of the two large tables. */
export const SUMMARIES: Record<string, (past: Past, everybody: Past[]) => Data> = {
  problemAttemptsHistory: (past, everybody) => {
    const { attempts } = past;
    // Shares are gathered over all attempts in these sets, each ranked in its own set at its own
    // time. The least and the greatest of them are told below.
    const shares = [0, 1, 40692, 789, 790, 128803].flatMap((id) => {
      const all = everybody.map((one) => arrivedIn(id, one));
      return arrivedIn(id, past).flatMap((one) => sharesOf(rankOf(one, all)));
    });
    const seconds = attempts.map((attempt) => attempt.seconds);
    // The number of different problems. Every further attempt at one of them counts as a
    // duplicate.
    const fresh = new Set(attempts.map(({ problemId }) => problemId)).size;
    const { av_time_taken, solving_accuracy, perf_prob_rating, av_prob_rating } = solving(attempts);
    return {
      ...{ agg_count: attempts.length, av_time_taken, solving_accuracy, perf_prob_rating, av_prob_rating },
      ...{ total_non_duplicates: fresh, total_duplicates: attempts.length - fresh, total_solving_time: total(seconds) },
      total_solving_time_without_outliers: total(seconds.filter((one) => one < 1800)),
      min_prob_percentile_rank: Math.min(...shares),
      max_prob_percentile_rank: Math.max(...shares),
      total_problem_rating_gained: total(attempts.map(({ change }) => change)),
    };
  },
  gamesPlayedHistory: (past, everybody) => {
    // Blitz games and the others are ranked apart, and their shares are then put together.
    const shares = [true, false].flatMap((isBlitz) => {
      const atSpeed = (one: Past) => playedBy(one).filter((game) => game.isBlitz === isBlitz);
      const all = everybody.map(atSpeed);
      return atSpeed(past).flatMap((game) => sharesOf(rankOf(game, all)));
    });
    const games = playedBy(past).map((game) => {
      const board = new Chess();
      // Keeps the move objects, which tell the piece, the side and the position afterwards. The
      // plies below are found by looking up these same objects.
      const all = game.moves.map((lalg) => board.move(lalg));
      // Castling, queen and knight moves are counted for the user only, but plies are counted over
      // the moves of both sides.
      const own = all.filter(({ color }) => color === game.side[0]);
      const castling = own.find((move) => move.isKingsideCastle() || move.isQueensideCastle());
      const queen = own.find(({ piece }) => piece === 'q');
      const share = own.filter(({ piece }) => piece === 'n').length / own.length;
      return {
        ...game,
        castling,
        ply: castling && all.indexOf(castling) + 1,
        queen: queen && all.indexOf(queen) + 1,
        share,
        leads: all.map(({ after }) => (game.side === 'white' ? leadIn(after) : -leadIn(after))),
      };
    });
    // Games without an analysis are left out. The verdicts that remain are already those on the
    // user's own moves.
    const analysed = playedBy(past).flatMap(({ verdicts }) => (verdicts ? [verdicts] : []));
    // The third part of a verdict is the place of the played move among the engine's choices; "1"
    // is the best.
    const places = analysed.flat().map((verdict) => verdict.split(' ')[2]);
    // The ply from which the user is at least a pawn up for two plies running, so that a piece
    // about to be retaken doesn't count. Leads of 0, 1, 0, 1, 1 give 4. If there is no such ply, 0
    // becomes undefined and `middle` leaves the game out.
    const pawnUp = games.map(
      ({ leads }) => leads.findIndex((lead, i) => lead >= 1 && (leads[i + 1] ?? 0) >= 1) + 1 || undefined,
    );
    // The median: with an even number of values it is the average of the two in the middle, and
    // with an odd number both places are the same. Without any value it is 0.
    const middle = (values: (number | undefined)[]) => {
      const sorted = values.filter((value) => value !== undefined).sort((a, b) => a - b);
      return average([
        sorted[Math.floor((sorted.length - 1) / 2)] ?? 0,
        sorted[Math.ceil((sorted.length - 1) / 2)] ?? 0,
      ]);
    };
    // The deviation is averaged within each game first, so a long game weighs no more than a short
    // one. The rate of top moves is taken over all moves together.
    return {
      agg_count: games.length,
      win_rate: average(games.map(({ points }) => points)),
      perf_playing_rating: performance(games),
      min_playing_percentile: Math.min(...shares),
      max_playing_percentile: Math.max(...shares),
      av_cp_deviation: average(analysed.flatMap((verdicts) => average(verdicts.map(lossIn)) ?? [])),
      av_top_move_played_rate: average(places.map((place) => Number(place === '1'))),
      median_pawn_up_ply: middle(pawnUp),
      total_end_checkmate: games.filter(({ reason }) => reason === 'checkmate').length,
      total_kingside_castle: games.filter(({ castling }) => castling?.isKingsideCastle()).length,
      winrate_no_castle: average(games.filter(({ castling }) => !castling).map(({ points }) => points)),
      median_castling_ply: middle(games.map(({ ply }) => ply)),
      median_first_queen_move_ply: middle(games.map(({ queen }) => queen)),
      av_knight_perc_moves: average(games.map(({ share }) => share)),
      max_opponent_beaten_rating: Math.max(...games.flatMap(({ points, opponent }) => (points === 1 ? opponent : []))),
    };
  },
};

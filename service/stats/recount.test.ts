// Works out the figures of every panel a second time, from the files that the service has written.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Chess } from 'chess.js';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DAY, MINUTE } from '../../src/foundation/time/units.ts';
import { EndgameTypes } from '../../src/stats/endgame-types.ts';
import type { StatsSpecReply } from '../../src/stats/messages.ts';
import { Accounts } from '../accounts/accounts.ts';
import { passing, Sessions } from '../accounts/sessions.ts';
import { Endgames } from '../endgames/endgames.ts';
import { findOpening } from '../explorer/openings.ts';
import type { Guess } from '../masters/attempts.ts';
import type { Data } from '../messages.ts';
import { type Attempt, Solvers } from '../problems/solvers.ts';
import { Tactics } from '../problems/tactics.ts';
import { startService } from '../server.ts';
import { Store } from '../store.ts';
import { connect } from '../test-client.ts';
import type { GameRecord } from '../xmpp/game.ts';

const ZONES = ['Europe/Berlin', 'America/New_York', 'Australia/Lord_Howe', 'Asia/Kathmandu'];

/** What the service keeps of a user. */
interface Past {
  name: string;
  attempts: Attempt[];
  games: GameRecord[];
  guesses: Guess[];
}

interface Reply {
  data: unknown[];
  totalLength?: number;
  aggStats?: Data;
}

/** On some of them the clocks are changed in one of the zones. */
const CHANGED_DAYS = ['2025-03-30', '2025-10-26', '2025-11-02', '2026-03-08', '2026-04-05'];
const DATE_OPERATORS = ['equalDate', 'greaterThan', 'lessThanOrEqualTo', 'betweenDates'];

const replies = new Map<string, Reply>();
const pasts: Past[] = [];
let panels: StatsSpecReply['statsSpec']['availablePanels'] = [];
let [tactics, endgames]: [Tactics, Endgames] = [] as never;

/** Attempts at any time of two years, above all in the hours in which clocks are changed. */
function anyAttempts(): Attempt[] {
  const problems = [...tactics.problems.slice(0, 300), ...endgames.problems.slice(0, 100)];
  const changes = ['2025-03-30T00', '2025-10-26T00', '2025-11-02T05', '2026-03-08T06', '2026-04-04T14'];
  const times = Array.from({ length: 600 }, (_, i) =>
    i % 2
      ? Date.parse(`${changes[i % 5]}:00Z`) + (Math.random() - 0.5) * DAY
      : Date.parse('2025-01-01') + Math.random() * 700 * DAY,
  ).sort();
  return times.map((at, i) => {
    const problem = problems[Math.floor(Math.random() * problems.length)] as (typeof problems)[number];
    const isEndgame = problem.id > 100_000;
    return {
      ...{ n: i + 1, type: Number(isEndgame), problemId: problem.id, at: Math.round(at), abandoned: false },
      setId: (isEndgame ? [789, 790, 128803] : [0, 1, 2, 40692])[i % 3] as number,
      ...{ correct: Math.random() < 0.6, seconds: Math.ceil(3000 * Math.random() ** 5), secondsAfterFirstMove: 1 },
      ...{ rating: 1500 + (i % 90), change: (i % 7) - 3, problemRating: 1000 + Math.round(9000 * Math.random()) / 10 },
      ...{ problemChange: 0, averageSeconds: 20, wrongMove: '', wrongMoveNumber: null },
    };
  });
}

beforeAll(async () => {
  const folder = await mkdtemp(join(tmpdir(), 'recount-'));
  const before = new Store(folder);
  const person = { username: 'zoe', email: 'zoe@example.test', password: '', verified: true, preferences: {} };
  const zoe = new Accounts(before).add(person);
  [tactics, endgames] = [new Tactics(before), new Endgames(before)];
  new Solvers(before, new Sessions(before, () => {})).adopt(passing(zoe.id), anyAttempts());
  before.close();

  const service = await startService({ folder, demo: true });
  for (const name of ['demo', 'zoe']) {
    const socket = await connect(service, name);
    const spec = await socket.sendQueuedPromise<StatsSpecReply>({ username: name }, 'get-stats-spec');
    panels = spec.statsSpec.availablePanels.filter(({ dataSource }) => dataSource);
    for (const zone of ZONES) {
      for (const { panelId, panelName, dataSource, filterConfig, settings } of panels) {
        const filters = filterConfig?.filters ?? [];
        const query = { dataSource, username: name };
        const values = { ...settings?.values };
        const request =
          panelName === 'DatatableStatsPanel'
            ? { startIndex: 0, count: -1, filterData: { ...query, filters, timeZone: zone } }
            : { ...query, tmpOpts: { currentFilters: filters, settings: { values, timeZone: zone } } };
        replies.set(`${name} ${zone} ${panelId}`, await socket.sendQueuedPromise(request, 'get-stats-data'));
      }
    }
    for (const zone of ZONES) {
      for (const day of CHANGED_DAYS) {
        const attempts = panels.find(({ panelId }) => panelId === 'problemAttemptsHistory');
        for (const operatorName of DATE_OPERATORS) {
          const date = midnight(day, zone);
          const value = operatorName === 'betweenDates' ? { minValue: midnight(day, zone, -3), maxValue: date } : date;
          const filters = [{ fieldName: 'problemAttemptTimestamp', operatorName, value }];
          const filterData = { dataSource: attempts?.dataSource, username: name, filters, timeZone: zone };
          const reply = await socket.sendQueuedPromise<Reply>(
            { startIndex: 0, count: 1, filterData },
            'get-stats-data',
          );
          replies.set(`${name} ${zone} ${day} ${operatorName}`, reply);
        }
      }
    }
    socket.close();
  }
  await service.close();

  const after = new Store(folder);
  [tactics, endgames] = [new Tactics(after), new Endgames(after)];
  const { finished } = after.part('games', { finished: [] as GameRecord[] });
  const { attempts } = after.part('guessing', { attempts: [] as { id: number; userId: number }[] });
  for (const { id, username: name } of new Accounts(after).all()) {
    const own = attempts.filter(({ userId }) => userId === id).map((attempt) => attempt.id);
    pasts.push({
      name,
      attempts: after.list<[string, Attempt]>('attempts').flatMap(([key, one]) => (key === String(id) ? one : [])),
      games: finished.filter(({ white, black }) => [white, black].includes(name)),
      guesses: after.list<Guess>('guesses').filter(({ attemptId }) => own.includes(attemptId)),
    });
  }
  after.close();
  await rm(folder, { recursive: true });
}, 120_000);

afterAll(() => replies.clear());

type Rows = readonly Attempt[];

const total = (values: number[]) => values.reduce((sum, value) => sum + value, 0);
const average = (values: number[]) => (values.length ? total(values) / values.length : null);
const solved = (rows: Rows) => rows.filter(({ correct }) => correct).length;
/** The average opponent, and 400 points more for winning all, or less for losing all. */
const worth = (opponents: number[], points: number) =>
  opponents.length ? (average(opponents) as number) + 800 * (points / opponents.length - 0.5) : null;
const strength = (rows: Rows) =>
  worth(
    rows.map(({ problemRating }) => problemRating),
    solved(rows),
  );

function split<Row>(rows: readonly Row[], keyOf: (row: Row) => unknown): [string, Row[]][] {
  const parts: Record<string, Row[]> = {};
  for (const row of rows) {
    const key = `k${keyOf(row)}`;
    parts[key] = [...(parts[key] ?? []), row];
  }
  return Object.entries(parts).map(([key, part]) => [key.slice(1), part]);
}

const clocks = new Map(
  ZONES.map((timeZone) => [
    timeZone,
    new Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short', timeStyle: 'medium' }),
  ]),
);
const dayOf = (at: number, zone: string) => clocks.get(zone)?.format(at).slice(0, 10) ?? '';
const hourOf = (at: number, zone: string) => Number(clocks.get(zone)?.format(at).slice(11, 13));
function mondayOf(at: number, zone: string): string {
  const date = new Date(`${dayOf(at, zone)}T12:00Z`);
  while (date.getUTCDay() !== 1) date.setUTCDate(date.getUTCDate() - 1);
  return date.toISOString().slice(0, 10);
}

/** When a day begins in a zone, or one so many days later. */
function midnight(day: string, zone: string, later = 0): Date {
  const wanted = new Date(Date.parse(day) + later * DAY).toISOString().slice(0, 10);
  let at = Date.parse(wanted) - DAY;
  while (dayOf(at, zone) < wanted) at += 30 * MINUTE;
  while (dayOf(at - 15 * MINUTE, zone) === wanted) at -= 15 * MINUTE;
  return new Date(at);
}

const inSet = (id: number, { attempts }: Past) => attempts.filter(({ setId }) => setId === id);
const tacticOf = ({ problemId }: Attempt) => tactics.find(problemId);
const mates = new Map<number, number | undefined>();
function mateOf(attempt: Attempt): number | undefined {
  const { id = 0, startPosition, moves } = tacticOf(attempt) ?? {};
  if (!moves || mates.has(id)) return mates.get(id);
  const board = new Chess(startPosition);
  for (const move of moves.split(' ')) board.move(move);
  mates.set(id, board.isCheckmate() ? (moves.split(' ').length + 1) / 2 : undefined);
  return mates.get(id);
}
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
    const side = game.white === name ? 'white' : 'black';
    const { outcome, ratings, ratingDelta, moves } = game;
    return {
      ...{ side, at: Number(game.finishTime) * 1000, moves: moves.map(({ mv }) => mv) },
      points: outcome?.type === 'won' ? Number(outcome.side === side) : 0.5,
      rating: ratings[side] + (ratingDelta?.[side] ?? 0),
      change: ratingDelta?.[side] ?? 0,
      opponent: ratings[side === 'white' ? 'black' : 'white'],
      seconds: total(moves.map(({ thinkTime }) => thinkTime)),
      reason: { checkmate: 'checkmate', resigned: 'resign', 'out-of-time': 'time', 'draw-by-agree': 'drawByAgree' }[
        outcome?.reason ?? ''
      ],
      isBlitz: game.initTime === 300,
    };
  });
}
type Played = ReturnType<typeof playedBy>;
const results = (games: { points: number }[]) =>
  [1, 0, 0.5].map((points) => games.filter((game) => game.points === points).length);
const performance = (games: Played) =>
  worth(
    games.map(({ opponent }) => opponent),
    total(games.map(({ points }) => points)),
  );

function candles(rows: readonly { at: number; rating: number; change: number }[], zone: string): (string | number)[][] {
  return split(rows, ({ at }) => mondayOf(at, zone)).map(([week, part]) => {
    const first = (part[0]?.rating ?? 0) - (part[0]?.change ?? 0);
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
      const part = rows.filter(({ setId }) => setId === id);
      return [
        [averageName, average(part.map(({ problemRating }) => problemRating))],
        [performanceName, strength(part)],
      ];
    }),
  );
const TACTIC_SETS: Record<string, [string, number]> = {
  avg_std: ['std_perf', 1],
  avg_blitz: ['blitz_perf', 0],
  avg_mixed: ['mixed_perf', 40692],
};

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

function ratingSummary(rows: Rows): Data {
  const ratings = rows.map(({ rating }) => Math.round(rating)).sort((a, b) => a - b);
  return {
    rating: rows.at(-1)?.rating,
    min_rating: ratings[0],
    max_rating: ratings.at(-1),
    number_done: rows.length,
    number_correct: solved(rows),
    total_seconds: total(rows.map(({ seconds }) => seconds)),
  };
}

/** What each panel should tell. Of records only the fields that stand here are compared. */
const RECOUNTS: Record<string, (past: Past, zone: string) => unknown[]> = {
  allRatings: (past) => {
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
  tacticsRating: (past) => [ratingSummary(inSet(1, past))],
  endgamesRating: (past) => [ratingSummary(inSet(790, past))],
  ratingLine: (past) => inSet(1, past).map(({ at, rating }) => [at, rating]),
  endgamesLine: (past) => inSet(790, past).map(({ at, rating }) => [at, rating]),
  timeLine: ({ attempts }) => attempts.map(({ at, seconds }) => [Math.trunc(at / 1000), seconds]),
  calendarMonth: calendar,
  calendarYear: calendar,
  candles: (past, zone) => {
    const weeks = split(inSet(1, past), ({ at }) => mondayOf(at, zone));
    return candles(inSet(1, past), zone).map((candle, i) => {
      const part = weeks[i]?.[1] ?? [];
      const ratings = (wanted: boolean) =>
        average(part.filter(({ correct }) => correct === wanted).map(({ problemRating }) => problemRating));
      const seconds = part.map((attempt) => attempt.seconds);
      const { solving_accuracy, perf_prob_rating, av_prob_rating } = solving(part);
      const rates = [ratings(true), ratings(false), solving_accuracy, perf_prob_rating];
      return [...candle, part.length, ...rates, average(seconds), av_prob_rating, total(seconds)];
    });
  },
  distribution: ({ attempts }) =>
    split(attempts, ({ problemRating }) => problemRating - (problemRating % 100)).map(([from, part]) => [
      `${Math.round(Number(from))}-${Math.round(Number(from)) + 99}`,
      solved(part),
      part.length - solved(part),
    ]),
  scatter: ({ attempts }) => attempts.map(({ correct, problemRating, seconds }) => [correct, problemRating, seconds]),
  accuracy3d: ({ attempts }) =>
    split(attempts, ({ problemRating, seconds }) => [
      Math.round(problemRating / 100) * 100,
      seconds >= 180 ? 180 : seconds - (seconds % 20),
    ]).map(([field, part]) => [...field.split(',').map(Number), solved(part) / part.length]),
  boardHeat: ({ attempts }) => {
    const moves = attempts
      .filter(({ correct }) => correct)
      .flatMap((attempt) => {
        const { startPosition, moves: solution = '', toMove } = tacticOf(attempt) ?? {};
        const board = new Chess(startPosition);
        const played = solution
          .split(' ')
          .filter(Boolean)
          .map((lalg) => `${lalg}|${board.move(lalg).san.replace('#', '+')}`);
        return played.flatMap((move, i) => (i % 2 ? [] : { key: `${toMove} ${move}`, attempt }));
      });
    return split(moves, ({ key }) => key).map(([key, part]) => [
      ...[key.slice(2), key[0], part.length, average(part.map(({ attempt }) => attempt.problemRating)), null],
      average(part.map(({ attempt }) => attempt.rating)),
    ]);
  },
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
  blitzRating: (past) => {
    const games = playedBy(past).filter(({ isBlitz }) => isBlitz);
    const [wins, losses, draws] = results(games);
    const [white_wins, white_losses, white_draws] = results(games.filter(({ side }) => side === 'white'));
    const all = { number_played: games.length, wins, losses, draws, white_wins, white_losses, white_draws };
    return games.length ? [{ rating: games.at(-1)?.rating, ...all }] : [];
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
        return game.side === side && name ? { name, points: side === 'white' ? game.points : 1 - game.points } : [];
      });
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
  openingSunburst: (past) => {
    const moves = playedBy(past).flatMap(({ side, moves: played, points }) => {
      const board = new Chess();
      return side === 'black'
        ? []
        : played.slice(0, 12).map((lalg) => {
            const [men, turn, castling, , , number] = board.fen().split(' ');
            board.move(lalg);
            return { key: [lalg, number, men, turn, castling].join(), points };
          });
    });
    return split(moves, ({ key }) => key).map(([key, part]) => {
      const [lalg, number] = key.split(',');
      return [lalg, Number(number), part.length, ...results(part).slice(0, 2)];
    });
  },
  finishReasons: (past) =>
    split(playedBy(past), ({ reason }) => reason).map(([reason, part]) => [
      reason,
      part.length,
      ...results(part).slice(0, 2),
    ]),
  gameHours: (past, zone) =>
    split(playedBy(past), ({ at }) => hourOf(at, zone)).map(([hour, part]) => {
      const seconds = total(part.map((game) => game.seconds));
      return [Number(hour), 0, ...results(part), seconds, part.length, performance(part)];
    }),
  guessingLine: ({ guesses }) => guesses.map(({ at, rating }) => [at, rating]),
  guessingScores: ({ guesses }) =>
    Array.from({ length: 13 }, (_, points) => {
      return [String(points), guesses.filter(({ score }) => Math.min(12, Math.round(10 * score)) === points).length];
    }),
  gamesPlayedHistory: (past) =>
    playedBy(past).map(({ at, points, rating, opponent, change, seconds, moves, side }, i) => ({
      ...{ row_number: i + 1, finish_time: at, game_result: points, user_rating: rating, opponent_rating: opponent },
      ...{ playing_rating_change: change, game_duration: seconds, game_num_moves: moves.length, play_colour: side[0] },
    })),
  problemAttemptsHistory: ({ attempts }) =>
    attempts.map(({ at, problemId, setId, problemRating, rating, change, correct, seconds }, i) => ({
      ...{ row_number: i + 1, timestamp: at, prob_id: problemId, prob_type: setId, prob_rating: problemRating },
      ...{ user_rating: rating, rating_change: change, correct, seconds },
    })),
  problemAttemptRepeatsHistory: (past) => {
    const rounds = roundsOf(past);
    return split(past.attempts, (attempt) => rounds.get(attempt)).map(([round, part]) => ({
      repeat_num: Number(round),
      ...solving(part),
    }));
  },
  problemsGameMoveNumPerformance: ({ attempts }) =>
    split(attempts, ({ problemId }) => {
      const { startPosition = '' } = tactics.find(problemId) ?? endgames.find(problemId) ?? {};
      return Math.ceil(Number(startPosition.split(' ')[5]) / 5) * 5 - 4;
    }).map(([bucket, part]) => ({ bucket: Number(bucket), ...solving(part) })),
  problemMotifPerformance: ({ attempts }) => {
    const names = new Set(attempts.flatMap((attempt) => tacticOf(attempt)?.motifs ?? []));
    return [...names].map((category_name) => {
      const part = attempts.filter((attempt) => tacticOf(attempt)?.motifs?.includes(category_name));
      const others = part.filter(({ setId }) => ![0, 1, 40692].includes(setId));
      return {
        ...{ category_name, ...bySet(part, TACTIC_SETS), accuracy: solved(part) / part.length },
        ...{ sum_correct: solved(part) - solved(others), sum_correct_other: solved(others) },
        sum_wrong: part.length - solved(part) - (others.length - solved(others)),
        other_perf: strength(others),
      };
    });
  },
  tacticsMateLengthPerformance: ({ attempts }) =>
    split(
      attempts.filter((attempt) => tacticOf(attempt) && mateOf(attempt)),
      mateOf,
    ).map(([length, part]) => ({
      ...{ mate_nummoves: Number(length), ...bySet(part, TACTIC_SETS) },
      ...{ perc_cor: solved(part) / part.length, sum_correct: solved(part), sum_wrong: part.length - solved(part) },
    })),
  customSetPerformance: (past) =>
    [2, 3].flatMap((problem_set_id) => {
      const rows = inSet(problem_set_id, past);
      const { rating = 0, min_rating, max_rating, total_seconds } = ratingSummary(rows) as Record<string, number>;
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
        const men = endgames.find(problemId)?.startPosition.split(' ')[0] ?? '';
        const sides = [/[A-Z]/g, /[a-z]/g].map((letters) => [...(men.match(letters) ?? [])].join('').toLowerCase());
        const sorted = sides.map((side) =>
          [...side].sort((a, b) => 'kqrbnp'.indexOf(a) - 'kqrbnp'.indexOf(b)).join(''),
        );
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

/** Rows in any order, as texts that leave the last digits out. */
function plain(rows: readonly unknown[], like: readonly unknown[]): string[] {
  const names = typeof like[0] === 'object' && !Array.isArray(like[0]) ? Object.keys(like[0] ?? {}) : undefined;
  const short = (key: string, value: unknown) => {
    if (key === 'opening_id') return undefined;
    return typeof value === 'number' ? Number(value.toPrecision(9)) : value;
  };
  const pick = (row: unknown) => (names ? names.map((name) => (row as Data)[name] ?? null) : row);
  return rows.map((row) => JSON.stringify(pick(row), short)).sort();
}

test('every panel is counted a second time', () => {
  const others = ['openingRepertoiresSummary', 'studentsList'];
  expect(panels.map(({ panelId }) => panelId).sort()).toEqual([...Object.keys(RECOUNTS), ...others].sort());
});

test.each(Object.keys(RECOUNTS))('%s tells what has happened', (panelId) => {
  for (const past of pasts.filter(({ name }) => name !== 'anna' && name !== 'bert')) {
    for (const zone of ZONES) {
      const expected = RECOUNTS[panelId]?.(past, zone) ?? [];
      const { data = [] } = replies.get(`${past.name} ${zone} ${panelId}`) ?? {};
      // Positions are written in two ways: the moves from them tell enough.
      if (panelId === 'openingSunburst') for (const move of data as unknown[][]) move.splice(2, 3);
      expect(plain(data, expected), `${past.name} in ${zone}`).toEqual(plain(expected, expected));
    }
  }
});

test.each(DATE_OPERATORS)('a day has as many hours as its clocks give it: %s', (operatorName) => {
  for (const { name, attempts } of pasts) {
    for (const zone of ZONES) {
      for (const day of CHANGED_DAYS) {
        const days = attempts.map(({ at }) => dayOf(at, zone));
        const first = dayOf(midnight(day, zone, -3).getTime(), zone);
        const holds: Record<string, (one: string) => boolean> = {
          equalDate: (one) => one === day,
          greaterThan: (one) => one > day,
          lessThanOrEqualTo: (one) => one <= day,
          betweenDates: (one) => one >= first && one <= day,
        };
        const reply = replies.get(`${name} ${zone} ${day} ${operatorName}`);
        if (reply)
          expect(reply.totalLength, `${day} in ${zone}`).toBe(days.filter(holds[operatorName] as never).length);
      }
    }
  }
});

test('the summaries of attempts and games are true, too', () => {
  const summary = (name: string, table: string) => replies.get(`${name} ${ZONES[0]} ${table}`)?.aggStats;
  for (const past of pasts.filter(({ name }) => ['demo', 'zoe'].includes(name))) {
    const { attempts } = past;
    const seconds = attempts.map((attempt) => attempt.seconds);
    const fresh = new Set(attempts.map(({ problemId }) => problemId)).size;
    const { av_time_taken, solving_accuracy, perf_prob_rating, av_prob_rating } = solving(attempts);
    const expected = {
      ...{ agg_count: attempts.length, av_time_taken, solving_accuracy, perf_prob_rating, av_prob_rating },
      ...{ total_non_duplicates: fresh, total_duplicates: attempts.length - fresh, total_solving_time: total(seconds) },
      total_solving_time_without_outliers: total(seconds.filter((one) => one < 1800)),
      total_problem_rating_gained: total(attempts.map(({ change }) => change)),
    };
    expect(plain([summary(past.name, 'problemAttemptsHistory')], [expected])).toEqual(plain([expected], [expected]));
  }
  const games = playedBy(pasts.find(({ name }) => name === 'demo') as Past).map((game) => {
    const board = new Chess();
    const all = game.moves.map((lalg) => board.move(lalg));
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
    };
  });
  const middle = (values: (number | undefined)[]) => {
    const sorted = values.filter((value) => value !== undefined).sort((a, b) => a - b);
    return average([sorted[Math.floor((sorted.length - 1) / 2)] ?? 0, sorted[Math.ceil((sorted.length - 1) / 2)] ?? 0]);
  };
  const expected = {
    agg_count: games.length,
    win_rate: average(games.map(({ points }) => points)),
    perf_playing_rating: performance(games),
    total_end_checkmate: games.filter(({ reason }) => reason === 'checkmate').length,
    total_kingside_castle: games.filter(({ castling }) => castling?.isKingsideCastle()).length,
    winrate_no_castle: average(games.filter(({ castling }) => !castling).map(({ points }) => points)),
    median_castling_ply: middle(games.map(({ ply }) => ply)),
    median_first_queen_move_ply: middle(games.map(({ queen }) => queen)),
    av_knight_perc_moves: average(games.map(({ share }) => share)),
    max_opponent_beaten_rating: Math.max(...games.flatMap(({ points, opponent }) => (points === 1 ? opponent : []))),
  };
  expect(plain([summary('demo', 'gamesPlayedHistory')], [expected])).toEqual(plain([expected], [expected]));
});

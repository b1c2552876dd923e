import type { PieceType } from '../../src/chess/piece.ts';
import { isMated, isMating, type Verdict } from '../../src/chess/quality/compare.ts';
import type { JudgedPly } from '../engine/game-verdicts.ts';
import { worth } from '../masters/verdicts.ts';
import { mean, sumOf } from './figures.ts';
import type { PlayedMove } from './game-replay.ts';
import { average, counted, type Figure, type FigureTable, median, medianOf } from './summary.ts';

/** A move that an engine has judged. */
export interface JudgedMove extends PlayedMove, JudgedPly {
  /** In centipawns. */
  loss: number;
  /** In pawns. The clearer a game is decided, the less a move can lose. */
  weighedLoss: number;
}

/** How far a player's moves are from the best ones, on average. Null without moves. */
interface Deviations {
  /** In pawns, see `JudgedMove`. */
  skill: number | null;
  /** In centipawns. */
  pawns: number | null;
}

/** What an engine's verdicts tell about a player's moves in a game. */
export interface JudgedGame {
  own: Deviations;
  opponent: Deviations;
  /** Like `own.skill`, for each of `STAGES`. */
  stages: (number | null)[];
  /** The player's moves, as `writeMove` writes them. */
  moves: number[];
  /** For each blunder of the opponent that the player has answered, 1 if the answer was good, otherwise 0. */
  punished: number[];
  /** The player's worst move: what it lost, and its half-move. */
  worst?: [loss: number, ply: number];
  /** When the player first could have forced a mate, and when the opponent could. */
  matingPly?: number;
  matedPly?: number;
  /** What the last move has left to the player, in centipawns. */
  end?: number;
}

/** In centipawns. The loss when a player misses a mate, or runs into one. No move loses more. */
const MATE_LOSS = 1200;

/** How many centipawns a move must lose to count as each kind of error. */
const ERRORS = { blunder: 180, mistake: 80, inaccuracy: 40, small_inaccuracy: 20 };
const BOUNDS = Object.values(ERRORS);
/** The most seconds that a move of each speed takes. */
const SPEEDS = { fast: 3, medium: 10, slow: 30, veryslow: Number.POSITIVE_INFINITY };
const STAGES = ['opening', 'middle_game', 'endgame'] as const;

/** How much worse the move is than the best one, in centipawns. */
export function lossOf({ best, played }: JudgedPly): number {
  if (isMating(best) !== isMating(played) || isMated(best) !== isMated(played)) return MATE_LOSS;
  return best.isMate ? 0 : Math.min(MATE_LOSS, Math.max(0, best.score - played.score));
}

/** Joins a move and the verdict on it. */
export function judge(move: PlayedMove, verdict: JudgedPly): JudgedMove {
  const weighedLoss = Math.max(0, worth(verdict.best) - worth(verdict.played)) / 100;
  // The new fields come first. Behind the others, they would make records that are slow to read.
  return { loss: lossOf(verdict), weighedLoss, ...move, ...verdict };
}

const loss = (move: JudgedMove) => move.loss;
const isBlunder = (move: { loss: number }) => move.loss >= ERRORS.blunder;
const scoreOf = ({ isMate, score }: Verdict) =>
  isMate ? Math.sign(score) * MATE_LOSS : Math.max(-MATE_LOSS, Math.min(MATE_LOSS, score));
const skillIn = (moves: readonly JudgedMove[]) => mean(moves, ({ weighedLoss }) => weighedLoss);

/** Sums up what a player has done in a game, and how far the opponent's moves were from the best ones. */
export function judgeGame(own: readonly JudgedMove[], opponents: readonly JudgedMove[]): JudgedGame {
  const deviations = (moves: readonly JudgedMove[]) => ({ skill: skillIn(moves), pawns: mean(moves, loss) });
  const firstMate = (moves: readonly JudgedMove[]) => moves.find(({ best }) => isMating(best))?.ply;
  const blunders = new Set(opponents.filter(isBlunder).map(({ ply }) => ply));
  const answers = own.filter(({ ply }) => blunders.has(ply - 1));
  const worst = own.length > 0 ? own.reduce((a, b) => (b.loss > a.loss ? b : a)) : undefined;
  const [matingPly, matedPly, end] = [firstMate(own), firstMate(opponents), scoreAtEnd(own.at(-1), opponents.at(-1))];
  return {
    own: deviations(own),
    opponent: deviations(opponents),
    stages: STAGES.map((stage) => skillIn(own.filter((move) => move.stage === stage))),
    moves: own.map(writeMove),
    punished: answers.map((move) => Number(move.loss < ERRORS.inaccuracy)),
    ...(worst && { worst: [worst.loss, worst.ply] }),
    ...(matingPly && { matingPly }),
    ...(matedPly && { matedPly }),
    ...(end !== undefined && { end }),
  };
}

function scoreAtEnd(mine: JudgedMove | undefined, theirs: JudgedMove | undefined): number | undefined {
  if ((mine?.ply ?? 0) > (theirs?.ply ?? 0)) return mine && scoreOf(mine.played);
  return theirs && 0 - scoreOf(theirs.played);
}

/** Moves for which the figures over all moves are the same. `speed` is an index of `SPEEDS`. */
interface AlikeMoves {
  count: number;
  loss: number;
  speed: number;
  piece: PieceType;
  place: number;
}

/** Writes a move as a number: its loss, and a digit each for its speed, its piece and its place. */
function writeMove({ loss, seconds, piece, place }: JudgedMove): number {
  const speed = Object.values(SPEEDS).findIndex((most) => seconds <= most);
  return 1000 * loss + 100 * speed + 10 * piece + place;
}

function readMove(move: number, count: number): AlikeMoves {
  const digit = (unit: number) => Math.floor(move / unit) % 10;
  return { count, loss: Math.floor(move / 1000), speed: digit(100), piece: digit(10) as PieceType, place: digit(1) };
}

/** The share of some moves for which something holds. Null if there are none. */
function shareOf(moves: readonly AlikeMoves[], holds: (move: AlikeMoves) => boolean): number | null {
  const countOf = (some: readonly AlikeMoves[]) => sumOf(some, ({ count }) => count);
  return moves.length > 0 ? countOf(moves.filter(holds)) / countOf(moves) : null;
}

/** The figures over all analysed games. `pieces` has the types of pieces by their names. */
export function qualityFigures(pieces: ReadonlyMap<string, PieceType>): FigureTable<JudgedGame> {
  // There are too many moves to add each one to each figure. So one figure counts them, and the others ask it at the end.
  const topMoves: Figure<JudgedGame> = counted(
    ({ moves }) => moves,
    () => shareOf(allMoves(), ({ place }) => place === 1),
  );
  let known: AlikeMoves[] | undefined;
  const allMoves = () => {
    if (known) return known;
    const sum = topMoves.sum();
    known = sum.flatMap((move, i) => (i % 2 ? [] : readMove(move, sum[i + 1] as number)));
    return known;
  };
  const ofMoves = (result: (moves: AlikeMoves[]) => number | null): Figure<JudgedGame> => {
    return { add() {}, result: () => result(allMoves()), sum: () => [], join() {} };
  };
  const rate = (holds: (move: AlikeMoves) => boolean) => ofMoves((moves) => shareOf(moves, holds));
  const errorRate = (least: number) => {
    const most = BOUNDS[BOUNDS.indexOf(least) - 1] ?? Number.POSITIVE_INFINITY;
    return rate((move) => move.loss >= least && move.loss < most);
  };
  /** The figures for some of the moves, such as those with a rook. */
  const part = (name: string, isPart: (move: AlikeMoves) => boolean) => [
    [
      `median_${name}_moves_deviation`,
      ofMoves((moves) => medianOf(moves.filter(isPart).map(({ loss, count }) => [loss, count]))),
    ],
    [`${name}_moves_blunder_rate`, ofMoves((moves) => shareOf(moves.filter(isPart), isBlunder))],
  ];
  return {
    av_top_move_played_rate: topMoves,
    av_top_two_moves_played_rate: rate(({ place }) => place <= 2),
    ...Object.fromEntries([
      ...Object.keys(SPEEDS).flatMap((name, i) => part(name, ({ speed }) => speed === i)),
      ...[...pieces].flatMap(([name, type]) => part(name, ({ piece }) => piece === type)),
    ]),
    ...Object.fromEntries(Object.entries(ERRORS).map(([name, least]) => [`av_${name}_rate`, errorRate(least)])),
    av_skill_deviation: average(({ own }) => own.skill),
    av_cp_deviation: average(({ own }) => own.pawns),
    av_op_skill_deviation: average(({ opponent }) => opponent.skill),
    ...Object.fromEntries(
      STAGES.map((stage, i) => [`av_${stage}_skill_deviation`, average(({ stages }: JudgedGame) => stages[i])]),
    ),
    punish_blunder_rate: average(({ punished }) => punished),
    median_max_deviation: median(({ worst }) => worst?.[0]),
    median_max_deviation_ply: median(({ worst }) => worst?.[1]),
    median_mating_ply: median(({ matingPly }) => matingPly),
    median_getting_mated_ply: median(({ matedPly }) => matedPly),
    av_material_eval_at_end: average(({ end }) => end),
  };
}

import { evalToString, type MoveEval } from '../../chess/evaluation.ts';
import { movesOf } from '../../chess/move-list-search.ts';
import { NagTable } from '../../chess/nags.ts';
import { BLACK, type Colour } from '../../chess/piece.ts';
import type { AnalysedGame, EvalNag } from '../../chess/quality/eval-nags.ts';
import { translateSub } from '../../foundation/i18n/translate.ts';
import { roundDecimal } from '../../foundation/util/numbers.ts';

/** One move of the main line, as the graph shows it. */
export interface EvalGraphPoint {
  /** Its place in the game, counted from 1. */
  moveNumber: number;
  /** In pawns, from White's point of view. A mate is at the end of the scale. */
  eval: number;
  evalObj: MoveEval | undefined;
  nag: EvalNag;
  colour: Colour;
  /** In seconds, negative for Black's moves; 0 if unknown. */
  thinkTime: number;
  /** The move with its number, "14...Nxe5". */
  movePGN: string;
}

/** All that the graph shows of a game. */
export interface GameGraph {
  points: readonly EvalGraphPoint[];
  hasEvals: boolean;
  /** The longest thinking time, in seconds. */
  maxThinkTime: number;
  /** The number of the point with which each stage begins; -1 if the game never reaches it. */
  gameStages: { middlegamePly: number; endgamePly: number };
  /** The number of half-moves before the game's first one, because a game may begin in the middle. */
  earlierPlies: number;
}

/** The end of the graph's scale. */
export const MAX_EVAL_PAWNS = 20;
/** A higher score stands for a mate. */
const MAX_SCORE_PAWNS = 200;

/** Collects what the graph shows of a game. The moves must have their evaluations. */
export function readGraph(list: AnalysedGame, marks: readonly EvalNag[]): GameGraph {
  const scores = list.getEvalScores();
  const times = list.getThinkTimes();
  const texts = list.getPGNArray({ i18n: true, forceMoveNumber: true, ignoreNags: true, ignoreComments: true });
  const points = movesOf(list.getFirstMove()).map((move, i): EvalGraphPoint => {
    const colour = move.toMove();
    const thinkTime = Math.abs(times[i] ?? 0);
    return {
      moveNumber: i + 1,
      eval: withinScale(scores[i] ?? 0),
      evalObj: move.eval,
      nag: marks[i] ?? { nag: 0 },
      colour,
      thinkTime: colour === BLACK ? 0 - thinkTime : thinkTime,
      movePGN: texts[i] ?? '',
    };
  });
  return {
    points,
    hasEvals: points.some(({ evalObj }) => evalObj),
    maxThinkTime: points.reduce((longest, { thinkTime }) => Math.max(longest, Math.abs(thinkTime)), 0),
    gameStages: list.getGameStages(),
    earlierPlies: list.getStartPlyNumber() - 1,
  };
}

function withinScale(score: number): number {
  return Math.abs(score) > MAX_SCORE_PAWNS ? Math.sign(score) * MAX_EVAL_PAWNS : score;
}

/** A move in one line: "14.Nxe5?? (-2.10) [35s] Blunder". */
export function describePoint({ movePGN, nag, evalObj, colour, thinkTime }: EvalGraphPoint): string {
  const glyph = nag.nag ? NagTable.getNag(nag.nag).glyph : '';
  const score = evalObj && `(${evalToString(evalObj, colour, true)})`;
  const time = thinkTime !== 0 && `[${translateSub('{SECONDS}s', { SECONDS: roundDecimal(Math.abs(thinkTime), 1) })}]`;
  return [movePGN + glyph, score, time, nag.text].filter(Boolean).join(' ');
}

/** The move number at a place on the graph's axis. */
export function numberAt(place: number, { earlierPlies }: Pick<GameGraph, 'earlierPlies'>): number {
  return Math.floor((place + earlierPlies + 1) / 2);
}

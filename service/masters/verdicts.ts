import type { SolutionEval } from '../../src/analysis/masters/records.ts';
import type { Verdict } from '../../src/chess/quality/compare.ts';
import { FIRST_RATING } from '../problems/rating.ts';

/** A legal move with the engine's verdict on it, from its mover's side. */
export interface JudgedMove {
  /** In long algebraic form. */
  move: string;
  /** The same with what the engine expects after it. */
  line: string;
  verdict: SolutionEval;
}

/** From so many centipawns on, a move is better than the master's and earns a bonus. */
const CLEARLY_BETTER = 50;
const BONUS = 1.1;
/** So many centipawns divide a guess's score by e. */
const COSTLY_LOSS = 150;
/** The clearer a game is won or lost, the less a centipawn counts: all together never so much. */
const DECIDED = 500;
/** A mate counts above them, the sooner the more. */
const LONGEST_MATE = 20;
const MATE_STEP = 5;

/** A move with such a score beside the best one is as good an answer. */
const GOOD = 0.85;
const SUREST = 0.95;

/** Reads "31 e2e4 e7e5,#-3 f2f3 e7e5": the best move comes first. */
export function readJudged(text: string, depth: number): JudgedMove[] {
  const judged = text.split(',').map((entry): JudgedMove => {
    const [value = '', ...moves] = entry.split(' ');
    const verdict = { isMate: value.startsWith('#'), score: Number(value.replace('#', '')), depth, markedAsAlt: false };
    return { move: moves[0] ?? '', line: moves.join(' '), verdict };
  });
  const [best, ...others] = judged;
  for (const { verdict } of others) verdict.markedAsAlt = scoreGuess(verdict, (best as JudgedMove).verdict) >= GOOD;
  return judged;
}

/** What a guess is worth beside the master's move: from 0 to 1, and more when it is better. */
export function scoreGuess(guess: Verdict, master: Verdict): number {
  const gain = worth(guess) - worth(master);
  return gain >= CLEARLY_BETTER ? BONUS : Math.round(100 * Math.exp(Math.min(gain, 0) / COSTLY_LOSS)) / 100;
}

/**
 * How hard a move is to guess, before anybody has tried. Of five newcomers two find the master's move, and the others play
 * the three that are best.
 */
export function estimateRating(judged: readonly JudgedMove[], master: JudgedMove): number {
  const scores = judged.slice(0, 3).map(({ verdict }) => Math.min(1, scoreGuess(verdict, master.verdict)));
  const mean = scores.reduce((sum, score) => sum + score, 0) / scores.length;
  const expected = Math.min(SUREST, 0.4 + 0.6 * mean);
  return Math.round(FIRST_RATING - 400 * Math.log10(expected / (1 - expected)));
}

/** In centipawns, but the clearer a game is won or lost, the less. */
export function worth({ isMate, score }: Verdict): number {
  if (!isMate) return DECIDED * Math.tanh(score / DECIDED);
  return Math.sign(score) * (DECIDED + MATE_STEP * (LONGEST_MATE - Math.min(Math.abs(score), LONGEST_MATE)));
}

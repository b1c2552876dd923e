import type { SolutionEval } from '../../src/analysis/masters/records.ts';
import type { Verdict } from '../../src/chess/quality/compare.ts';
import type { MoveDifficulty } from '../../src/chess/quality/difficulty.ts';
import type { RawLine } from '../../src/chess/quality/normalise.ts';
import { FIRST_RATING } from '../problems/rating.ts';

/** A legal move with the engine's verdict on it, from its mover's side. */
export interface JudgedMove {
  /** In long algebraic form. */
  move: string;
  /** The move, and what the engine expects after it. */
  line: string;
  verdict: SolutionEval;
}

/** In centipawns. A move that is better than the master's by this much earns a bonus. */
const CLEARLY_BETTER = 50;
const BONUS = 1.1;
/** In centipawns. A loss of this much divides a guess's score by e. */
const COSTLY_LOSS = 150;
/** In centipawns. The clearer a game is won or lost, the less a centipawn counts. All together count less than this. */
const DECIDED = 500;
/** A mate counts more than `DECIDED`, the sooner the more. In more moves than this, all mates count the same. */
const MAX_MATE_MOVES = 20;
const MATE_STEP = 5;

/** How much is stored of what the engine expects after a move. */
const SHOWN_PLIES = 4;

/** A move with this score compared with the best one is as good an answer. */
const GOOD = 0.85;
const SUREST = 0.95;

/** Reads a text such as "31 e2e4 e7e5,#-3 f2f3 e7e5", with the best move first. */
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

/** Writes what an engine thinks of all moves in a position, as `readJudged` reads it. */
export function writeJudged(opinions: MoveDifficulty, lines: readonly RawLine[]): string {
  const judged = Object.entries(opinions).map(([move, scores]) => {
    const score = scores.findLast(Boolean) ?? ''; // the search may have ended before the last look at this move
    const [line = [move]] = lines.flatMap(({ pv }) => (pv?.[0] === move ? [pv.slice(0, SHOWN_PLIES)] : []));
    const value = worth({ isMate: score.startsWith('mate'), score: Number(score.replace('mate', '')) });
    return { value, text: `${score.replace('mate ', '#')} ${line.join(' ')}` };
  });
  return judged
    .toSorted((a, b) => b.value - a.value)
    .map(({ text }) => text)
    .join();
}

/** The score of a guess compared with the master's move: from 0 to 1, or more if the guess is clearly better. */
export function scoreGuess(guess: Verdict, master: Verdict): number {
  const gain = worth(guess) - worth(master);
  return gain >= CLEARLY_BETTER ? BONUS : Math.round(100 * Math.exp(Math.min(gain, 0) / COSTLY_LOSS)) / 100;
}

/**
 * Estimates how hard a move is to guess before anybody has tried. Assumes that two of five newcomers find the master's
 * move, and the others play one of the three best moves.
 */
export function estimateRating(judged: readonly JudgedMove[], master: JudgedMove): number {
  const scores = judged.slice(0, 3).map(({ verdict }) => Math.min(1, scoreGuess(verdict, master.verdict)));
  const mean = scores.reduce((sum, score) => sum + score, 0) / scores.length;
  const expected = Math.min(SUREST, 0.4 + 0.6 * mean);
  return Math.round(FIRST_RATING - 400 * Math.log10(expected / (1 - expected)));
}

/** What a verdict is worth in centipawns. They count less the clearer a game is won or lost. */
export function worth({ isMate, score }: Verdict): number {
  if (!isMate) return DECIDED * Math.tanh(score / DECIDED);
  return Math.sign(score) * (DECIDED + MATE_STEP * (MAX_MATE_MOVES - Math.min(Math.abs(score), MAX_MATE_MOVES)));
}

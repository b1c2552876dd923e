import { normalisedEvalScore } from '../../chess/evaluation.ts';
import type { ExplorerStats } from '../../chess/move.ts';
import { performanceRating } from '../../chess/performance-rating.ts';
import { type Colour, WHITE } from '../../chess/piece.ts';

/** The score of a side in the explorer's games, from 0 to 1. */
export function explorerScore({ c, w, b }: ExplorerStats, side: Colour): number {
  return ((side === WHITE ? w : b) + (c - w - b) / 2) / c;
}

/** The rating that a side's results in these games are worth. */
export function explorerPerformance({ c, w, b, wr, br }: ExplorerStats, side: Colour): number {
  return side === WHITE ? performanceRating(br, w - b, c) : performanceRating(wr, b - w, c);
}

/** How far results lie above the side's rating: 0 is 200 points below, 1 is 200 above. */
export function explorerSurplus(games: ExplorerStats, side: Colour, whiteAdvantage: number): number {
  const expected = side === WHITE ? games.wr + whiteAdvantage : games.br - whiteAdvantage;
  return (explorerPerformance(games, side) - expected + 200) / 400;
}

/** The score from 0 to 1 that an evaluation promises a side. `isMover` tells whether that side played the move. */
export function expectedScore(verdict: Parameters<typeof normalisedEvalScore>[0], isMover: boolean): number {
  const score = normalisedEvalScore(verdict) * (isMover ? 1 : -1);
  return 0.9837 / (1 + 1.03457 * Math.exp(-0.0078 * score));
}

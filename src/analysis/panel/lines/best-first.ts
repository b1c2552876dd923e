import { compareScores } from '../../../chess/quality/compare.ts';
import type { EngineLine } from '../../engine/uci-line.ts';

const verdict = ({ isMate = false, score = 0 }: EngineLine) => ({ isMate, score });

/** Sorts lines from the point of view of the side to move, the best first. */
export function bestFirst(lines: readonly EngineLine[]): EngineLine[] {
  return [...lines].sort((a, b) => compareScores(verdict(a), verdict(b)));
}

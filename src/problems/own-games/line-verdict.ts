import type { MoveEval } from '../../chess/evaluation.ts';
import { compareEvals, isMated, type Verdict } from '../../chess/quality/compare.ts';

/** How much slower than the fastest one a mate may be. */
export type SlowerMates = 'super-strict' | 'strict' | 'medium' | 'lax';

/** The verdict on a user's move: the best one or as good; good enough to go on with; worth another try; a mistake. */
export type LineVerdict = 'correct' | 'follow' | 'retry' | 'fail';

/** From this score on, in centipawns, a position counts as winning. */
const WINNING = 150;
/** The score, in centipawns, above which a user who missed a mate may try again. */
const NEARLY_A_MATE = 450;

/** Compares the line of a user's move with the engine's best line. Both scores are from the user's point of view. */
export function judgeLine(best: Verdict, played: MoveEval, slowerMates?: SlowerMates): LineVerdict {
  if (compareEvals(played, best) <= 0) return 'correct';
  if (isMated(played) || played.isStaleMate) return 'fail';
  if (best.isMate) {
    if (played.isMate) return judgeSlowerMate(best.score, played.score - best.score, slowerMates);
    return played.score > NEARLY_A_MATE ? 'retry' : 'fail';
  }
  const loss = best.score - played.score;
  return best.score < WINNING ? judgeDefence(played.score, loss) : judgeWin(best.score, played.score, loss);
}

function judgeSlowerMate(best: number, slowerBy: number, slowerMates: SlowerMates = 'medium'): LineVerdict {
  if (slowerMates === 'super-strict') return 'fail';
  if (slowerMates === 'strict') return 'retry';
  const isLax = slowerMates === 'lax';
  const allowed = isLax ? (best > 10 ? 6 : best > 6 ? 4 : best > 4 ? 2 : 0) : best > 6 ? 3 : 0;
  return slowerBy <= allowed ? 'follow' : 'retry';
}

/** Judges a move in a position that wasn't winning. Only a move that gets the user into trouble is a mistake. */
function judgeDefence(played: number, loss: number): LineVerdict {
  if (played >= -100 || loss <= 50) return 'correct';
  return loss > 175 ? 'fail' : 'retry';
}

/** Judges a move in a winning position. The greater the advantage, the more of it a move may lose. */
function judgeWin(best: number, played: number, loss: number): LineVerdict {
  if (played < 100 || (best > 250 && played < 175)) return 'fail';
  const [retry, follow] = best < 400 ? [100, 50] : best < 800 ? [200, 65] : [300, 70];
  if (loss > retry) return best >= 800 && played > 1000 ? 'follow' : 'retry';
  return loss > follow ? 'follow' : 'correct';
}

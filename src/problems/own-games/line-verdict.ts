import type { MoveEval } from '../../chess/evaluation.ts';
import { compareEvals, isMated, type Verdict } from '../../chess/quality/compare.ts';

/** How much slower than the fastest one a mate may be. */
export type SlowerMates = 'super-strict' | 'strict' | 'medium' | 'lax';

/** What a solver's move is: the best one or as good; good enough to go on with; worth another try; a mistake. */
export type LineVerdict = 'correct' | 'follow' | 'retry' | 'fail';

/** From here on, in centipawns, there is a win to lose. */
const WINNING = 150;
/** Instead of a mate the solver must win at least so much to get another try. */
const NEARLY_A_MATE = 450;

/** Measures the line that begins with a solver's move against the engine's best one. Both are seen from his side. */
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

/** Nothing is won yet: only who gets into trouble has made a mistake. */
function judgeDefence(played: number, loss: number): LineVerdict {
  if (played >= -100 || loss <= 50) return 'correct';
  return loss > 175 ? 'fail' : 'retry';
}

/** The more there is to win, the more of it may be left. */
function judgeWin(best: number, played: number, loss: number): LineVerdict {
  if (played < 100 || (best > 250 && played < 175)) return 'fail';
  const [retry, follow] = best < 400 ? [100, 50] : best < 800 ? [200, 65] : [300, 70];
  if (loss > retry) return best >= 800 && played > 1000 ? 'follow' : 'retry';
  return loss > follow ? 'follow' : 'correct';
}

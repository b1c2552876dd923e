import { Move } from '../../chess/move.ts';
import { compareEvals } from '../../chess/quality/compare.ts';
import { english } from '../../foundation/i18n/english.ts';
import { colon, translate, translateSub } from '../../foundation/i18n/translate.ts';
import type { GtmHistoryMove, SolutionEval } from './records.ts';
import { scoreClass } from './result-text.ts';
import type { JudgedMove, Solution } from './solution.ts';
import { type EvalView, verdictText } from './verdict-text.ts';

/** A variation beside a guessed move, with the comment before it and the classes that colour the comment. */
export interface LabelledLine {
  head: Move;
  comment: string;
  classes: string[];
}

/** The labels for the owners of a line, by the end of its class. */
const LABELS = english({
  'master-played-best': 'MASTER/PLAYED/ENGINE',
  'master-played': 'MASTER/PLAYED',
  'master-best': 'MASTER/ENGINE',
  master: 'MASTER',
  'played-best': 'PLAYED/ENGINE',
  played: 'PLAYED',
  best: 'ENGINE',
});

/** The lines of master, user and engine for the solution's next move. Those who agree share a line. */
export function reviewLines(solution: Solution, guess: GtmHistoryMove, view: EvalView): LabelledLine[] {
  const { best_eval, gm_eval, played_eval, move_lalg, score } = guess;
  const isBest = (verdict: SolutionEval) => compareEvals(best_eval, verdict) === 0;
  const line = (owners: keyof typeof LABELS, judged: JudgedMove) => labelled(owners, judged, score, view);
  const played = Move.createFromLalg(move_lalg);
  const master = solution.judge(solution.next);
  const lines: LabelledLine[] = [];
  if (played.equals(solution.next)) {
    lines.push(line(isBest(gm_eval) ? 'master-played-best' : 'master-played', master));
  } else {
    lines.push(line(isBest(gm_eval) ? 'master-best' : 'master', master));
    lines.push(line(isBest(played_eval) ? 'played-best' : 'played', solution.judge(played)));
  }
  if (!isBest(gm_eval) && !isBest(played_eval)) lines.push(line('best', solution.best()));
  return lines;
}

function labelled(
  owners: keyof typeof LABELS,
  { move, verdict }: JudgedMove,
  score: number,
  view: EvalView,
): LabelledLine {
  const depth = translateSub('depth:{DEPTH}', { DEPTH: verdict.depth });
  const classes = [`ov-gtm-line-${owners}`];
  if (owners.includes('played')) classes.push(`${scoreClass(score)}-review`);
  return {
    head: move,
    comment: `${translate(LABELS[owners])}${colon()}${verdictText(verdict, view)} (${depth})`,
    classes,
  };
}

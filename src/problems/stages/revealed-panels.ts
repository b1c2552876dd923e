import { translate } from '../../foundation/i18n/translate.ts';
import { withFeature } from '../../ui/chunks.ts';
import type { MarkResult, ProblemRecord } from '../records.ts';
import type { Attempt } from '../screen/attempt.ts';
import type { Panels } from '../screen/problem-panels.ts';

/** Adds a rated result to the figures of its problem, which the service sent earlier. Changes the record. */
export function countResult({ record, terms, wrongMove }: Attempt, result: Partial<MarkResult>): void {
  if (terms.isFromSet) record.num_prob_history = (record.num_prob_history ?? 0) + 1;
  if (wrongMove) record.different_mistakes ||= 1; // only the service knows whether others made the same one
  record.rating_change = result.problem_rating_change;
  record.newRating = result.problem_rating;
  const figures = record.ratings?.find(({ rating_subtype }) => rating_subtype === record.problem_rating_type);
  if (!figures) return;
  figures.rating = result.problem_rating ?? figures.rating;
  figures.av_seconds = result.av_seconds ?? figures.av_seconds;
  figures.number_done++;
  if (result.correct) figures.number_correct++;
}

/** Removes the last problem from all panels. */
export function clearPanels({ tagging, comments, history, mistakes, voting, session, info }: Panels): void {
  for (const panel of [tagging, voting, session]) panel?.hide();
  for (const panel of [comments, history, mistakes]) panel?.reset();
  info?.clearProblemInfo();
}

/** Shows a problem in the panels, once its solution is known. */
export function fillPanels(panels: Panels, attempt: Attempt, isGuest: boolean): void {
  const { record, terms } = attempt;
  if (terms.isFromPosition) return;
  const { info, history, mistakes, session } = panels;
  info?.setProblem(record);
  for (const list of [history, mistakes]) list?.setMoveNumOffset(terms.moveNumOffset);
  if (record.problem_id !== undefined) {
    info?.setSourceText(translate('Loading...'));
    showOpinions(panels, record.problem_id, record);
    showTags(panels, record.problem_id, attempt);
    showAttempts(panels, record.problem_id, record);
  }
  if (record.noServerMarking || terms.isViewed) return;
  if (!isGuest) session?.show();
  session?.drawMiniGraph(); // a guest may have opened it while solving
}

/** Shows what other users think of the problem. */
function showOpinions({ comments, voting }: Panels, id: number, record: ProblemRecord): void {
  for (const panel of [comments, voting]) panel?.show();
  voting?.setTargetId(id);
  voting?.setStars(record.quality ?? 0);
  comments?.setNumComments(record.num_comments_all, record.num_comments);
  comments?.setTarget(id);
}

/** Shows the tags when the panel's code has loaded. By then the next problem may be on the board. */
function showTags(panels: Panels, id: number, attempt: Attempt): void {
  if (!panels.hasTags) return;
  withFeature('tagging-panel', () => {
    const { tagging } = panels;
    if (!tagging || !attempt.isRevealed) return;
    tagging.show();
    tagging.setTargetId(id);
    tagging.processTags(attempt.record.tags ?? []);
  });
}

/** Shows the wrong moves of all users, and the user's own attempts. */
function showAttempts({ mistakes, history }: Panels, id: number, record: ProblemRecord): void {
  for (const list of [mistakes, history]) {
    list?.setProblemId(id);
    list?.show();
  }
  mistakes?.setNumberMistakes(record.different_mistakes ?? 0);
  history?.setNumberHistory(record.num_prob_history);
  if (history?.isListShown()) history.showHistory(true);
}

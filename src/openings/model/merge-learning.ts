import { serviceTime } from '../../foundation/time/service-time.ts';
import { DAY } from '../../foundation/time/units.ts';
import { type Answer, correctTimes, isAhead, type LearningRecord } from './learning-data.ts';

const lastAnswer = ({ history }: LearningRecord) => history.at(-1)?.t ?? 0;
/** Identifies an answer, even after its time was corrected. */
const nameOf = ({ t, phoneTime = t }: Answer) => phoneTime;

/** Returns those of `answers` that aren't among the `known` ones. */
export function answersMissingIn(known: readonly Answer[], answers: readonly Answer[]): Answer[] {
  const names = new Set(known.map(nameOf));
  return answers.filter((answer) => !names.has(nameOf(answer)));
}

/**
 * Merges the learning data that a device sends for a move into the stored data. Each answer counts once, in the order
 * of arrival: times can't be trusted, because a device's clock may have been set by hand. Answers from before a reset
 * are dropped, even if a device still sends them.
 */
export function mergeLearning(stored: LearningRecord, sent: LearningRecord): LearningRecord {
  const resetAt = Math.max(stored.resetAt ?? 0, sent.resetAt ?? 0);
  const before = since(resetAt, correctTimes(stored) ?? stored);
  const news = since(resetAt, correctTimes(sent) ?? sent);
  const added = answersMissingIn(before.history, news.history);
  const history = [...before.history, ...added];
  const begun = [before.firstAdded, news.firstAdded].filter((time) => time > 0);
  return {
    history,
    firstAdded: begun.length > 0 ? Math.min(...begun) : 0,
    totalSeen: Math.max(before.totalSeen, news.totalSeen, history.length),
    scheduledTime: added.length > 0 ? dueAfter(before, news) : before.scheduledTime || news.scheduledTime,
    ...(resetAt > 0 && { resetAt: isAhead(resetAt) ? serviceTime() : resetAt }),
  };
}

/** Removes answers from before a reset that the record's device hadn't heard of. */
function since(resetAt: number, record: LearningRecord): LearningRecord {
  if (record.resetAt === resetAt) return record;
  const history = record.history.filter(({ t }) => t > resetAt);
  if (history.length === record.history.length) return record;
  const firstAdded = history[0]?.t ?? 0;
  // The removed answers may have postponed the move for long: it is due at most a day after the last answer.
  const scheduledTime = firstAdded && Math.min(record.scheduledTime, lastAnswer({ ...record, history }) + DAY);
  return { history, firstAdded, totalSeen: history.length, scheduledTime };
}

/** When a move is due after answers from a device that may not know all stored answers. */
function dueAfter(before: LearningRecord, news: LearningRecord): number {
  const unheard = answersMissingIn(news.history, before.history);
  if (unheard.length === 0) return news.scheduledTime;
  const last = lastAnswer(news);
  // Answers given without a connection arrive late. They must not postpone a move that was answered wrongly since.
  const wasDue = last >= Math.max(before.scheduledTime, ...before.history.map(({ t }) => t));
  if (!wasDue) return Math.min(before.scheduledTime, news.scheduledTime);
  // The device has scheduled the move without knowing of a mistake on another device, so it may wait too long.
  const mistake = unheard.findLast(({ c }) => !c);
  return Math.min(news.scheduledTime, mistake ? last + 2 * Math.max(DAY, last - mistake.t) : Infinity);
}

import { serviceTime } from '../../foundation/time/service-time.ts';
import { DAY } from '../../foundation/time/units.ts';
import { isFromFuture, type LearningRecord } from './learning-data.ts';

const lastAnswer = ({ history }: LearningRecord) => history.at(-1)?.t ?? 0;
const timesOf = ({ history }: LearningRecord) => new Set(history.map(({ t }) => t));

/**
 * Adds what a device sends to what is stored of the same move. Each answer counts once, in the order of arrival: a
 * device's clock may have been set by hand. What was reset stays so, even if a device still knows it.
 */
export function uniteLearning(stored: LearningRecord, sent: LearningRecord): LearningRecord {
  if (isFromFuture(stored) && sent.history.length > 0 && !isFromFuture(sent)) {
    // Another phone has put the times right.
    const history = stored.history.filter(({ t }) => t <= serviceTime());
    return { ...uniteLearning({ ...stored, history }, sent), scheduledTime: sent.scheduledTime };
  }
  const forgotten = forgottenBy(stored, sent);
  const before = withoutForgotten(stored, forgotten);
  const news = withoutForgotten(sent, forgotten);
  const known = timesOf(before);
  const added = news.history.filter(({ t }) => !known.has(t));
  const history = [...before.history, ...added];
  const begun = [before.firstAdded, news.firstAdded].filter((time) => time > 0);
  return {
    history,
    firstAdded: begun.length > 0 ? Math.min(...begun) : 0,
    totalSeen: Math.max(before.totalSeen, news.totalSeen, history.length),
    scheduledTime: added.length > 0 ? dueAfter(before, news) : before.scheduledTime || news.scheduledTime,
    ...(forgotten.size > 0 && { forgotten: [...forgotten] }),
  };
}

/** The times of all answers that don't count any more. A reset also takes those of which its device hadn't heard. */
function forgottenBy(stored: LearningRecord, { history, forgotten = [] }: LearningRecord): Set<number> {
  const resetAt = history.length === 0 ? Math.max(0, ...forgotten) : 0;
  const unheard = [...timesOf(stored)].filter((time) => time <= resetAt);
  return new Set([...(stored.forgotten ?? []), ...forgotten, ...unheard]);
}

function withoutForgotten(record: LearningRecord, forgotten: ReadonlySet<number>): LearningRecord {
  const history = record.history.filter(({ t }) => !forgotten.has(t));
  if (history.length === record.history.length) return record;
  const firstAdded = history[0]?.t ?? 0;
  // What is forgotten had put the move off for long: it comes as after a first answer.
  const scheduledTime = firstAdded && Math.min(record.scheduledTime, lastAnswer({ ...record, history }) + DAY);
  return { history, firstAdded, totalSeen: history.length, scheduledTime };
}

/** When a move is due after new answers, whose device may not have heard of all that is stored. */
function dueAfter(before: LearningRecord, news: LearningRecord): number {
  const heard = timesOf(news);
  const hasHeardAll = before.history.every(({ t }) => heard.has(t));
  // An answer from a time without connection comes late: it must not put off what was answered wrongly since.
  const wasDue = lastAnswer(news) >= before.scheduledTime;
  return hasHeardAll || wasDue ? news.scheduledTime : Math.min(before.scheduledTime, news.scheduledTime);
}

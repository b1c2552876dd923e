import { serviceTime } from '../../foundation/time/service-time.ts';
import { DAY } from '../../foundation/time/units.ts';
import { type Answer, broughtBack, isAhead, type LearningRecord } from './learning-data.ts';

const lastAnswer = ({ history }: LearningRecord) => history.at(-1)?.t ?? 0;
/** An answer keeps its name when its time is put right. */
const nameOf = ({ t, phoneTime = t }: Answer) => phoneTime;
const namesOf = ({ history }: LearningRecord) => new Set(history.map(nameOf));

/**
 * Adds what a device sends to what is stored of the same move. Each answer counts once, in the order of arrival: a
 * device's clock may have been set by hand. What was reset stays so, even if a device still knows it.
 */
export function uniteLearning(stored: LearningRecord, sent: LearningRecord): LearningRecord {
  const resetAt = Math.max(stored.resetAt ?? 0, sent.resetAt ?? 0);
  const before = since(resetAt, broughtBack(stored) ?? stored);
  const news = since(resetAt, broughtBack(sent) ?? sent);
  const known = namesOf(before);
  const added = news.history.filter((answer) => !known.has(nameOf(answer)));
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

/** What a device knows without the answers from before a reset of which it hasn't heard. */
function since(resetAt: number, record: LearningRecord): LearningRecord {
  if (record.resetAt === resetAt) return record;
  const history = record.history.filter(({ t }) => t > resetAt);
  if (history.length === record.history.length) return record;
  const firstAdded = history[0]?.t ?? 0;
  // What is forgotten had put the move off for long: it comes as after a first answer.
  const scheduledTime = firstAdded && Math.min(record.scheduledTime, lastAnswer({ ...record, history }) + DAY);
  return { history, firstAdded, totalSeen: history.length, scheduledTime };
}

/** When a move is due after new answers, whose device may not have heard of all that is stored. */
function dueAfter(before: LearningRecord, news: LearningRecord): number {
  const heard = namesOf(news);
  const unheard = before.history.filter((answer) => !heard.has(nameOf(answer)));
  if (unheard.length === 0) return news.scheduledTime;
  const last = lastAnswer(news);
  // An answer from a time without connection comes late: it must not put off what was answered wrongly since.
  const wasDue = last >= Math.max(before.scheduledTime, ...before.history.map(({ t }) => t));
  if (!wasDue) return Math.min(before.scheduledTime, news.scheduledTime);
  // The device still counts on how well the move was known before a mistake on another one.
  const mistake = unheard.findLast(({ c }) => !c);
  return Math.min(news.scheduledTime, mistake ? last + 2 * Math.max(DAY, last - mistake.t) : Infinity);
}

import { serviceTime } from '../../foundation/time/service-time.ts';
import { isFromFuture, type LearningRecord } from './learning-data.ts';

const lastAnswer = ({ history }: LearningRecord) => history.at(-1)?.t ?? 0;

/** Unites what two devices know of the same move: each answer counts once, and the newest one says when it is due. */
export function uniteLearning(stored: LearningRecord, sent: LearningRecord): LearningRecord {
  if (isFromFuture(stored) && sent.history.length > 0 && !isFromFuture(sent)) {
    // Another phone has put the times right.
    const history = stored.history.filter(({ t }) => t <= serviceTime());
    return { ...uniteLearning({ ...stored, history }, sent), scheduledTime: sent.scheduledTime };
  }
  const answers = new Map([...stored.history, ...sent.history].map((answer) => [`${answer.t} ${answer.c}`, answer]));
  const history = [...answers.values()].sort((a, b) => a.t - b.t);
  const begun = [stored.firstAdded, sent.firstAdded].filter((time) => time > 0);
  return {
    history,
    firstAdded: begun.length > 0 ? Math.min(...begun) : 0,
    totalSeen: Math.max(stored.totalSeen, sent.totalSeen, history.length),
    scheduledTime: (lastAnswer(stored) > lastAnswer(sent) ? stored : sent).scheduledTime,
  };
}

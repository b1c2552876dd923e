import { repertoireChanges } from '../../src/openings/repertoire-changes.ts';
import type { Answer, AnswersTo, Call } from '../answers.ts';
import type { AppMessages } from '../app-messages.ts';
import type { Store } from '../storage/store.ts';

const CHANGES = [...Object.keys(repertoireChanges), 'ot-delete-all-comments', 'import-repertoire-from-book'];

/** The last change of a user's repertoires, and when another device than that one made its last. */
interface LastChange {
  device: string;
  at: number;
  otherAt: number;
}

/**
 * Makes the answers to changes of repertoires also tell the user's other devices, which may show them. A device that had
 * no connection can ask whether it has missed a change.
 */
export function announceChanges(
  store: Store,
  answers: Omit<AnswersTo<AppMessages>, 'ot-have-changed'>,
): AnswersTo<AppMessages> {
  const changes = store.records<LastChange>('last-repertoire-changes');
  const changedElsewhereAt = ({ userId, device }: Call['session']) => {
    const last = changes[userId];
    return (last?.device === device ? last.otherAt : last?.at) ?? 0;
  };
  const announced = CHANGES.map((name): [string, Answer] => {
    const answer = answers[name as keyof typeof answers] as Answer;
    const tellAndAnswer = (call: Call) => {
      const { userId, device } = call.session;
      if (userId) changes[userId] = { device, at: Date.now(), otherAt: changedElsewhereAt(call.session) };
      call.tellOthers('repertoires-changed', {});
      return answer(call);
    };
    return [name, tellAndAnswer];
  });
  return {
    ...answers,
    ...Object.fromEntries(announced),
    'ot-have-changed': ({ data, session }) => ({ haveChanged: changedElsewhereAt(session) > Number(data.since) }),
  };
}

import { repertoireChanges } from '../../src/openings/repertoire-changes.ts';
import { personOf } from '../accounts/sessions.ts';
import type { Answer, AnswersTo, Call } from '../answers.ts';
import type { AppMessages } from '../app-messages.ts';

const CHANGES = [...Object.keys(repertoireChanges), 'ot-delete-all-comments', 'import-repertoire-from-book'];
/** The service remembers the last changes of this many users. */
const MAX_USERS = 10_000;

/**
 * Makes the answers to changes of repertoires also tell the user's other devices, which may show them. A device that had
 * no connection can ask whether it has missed a change.
 */
export function announceChanges(answers: Omit<AnswersTo<AppMessages>, 'ot-have-changed'>): AnswersTo<AppMessages> {
  /** For each user, the two devices that made the last changes, and when. */
  const changes = new Map<string, { device: string; at: number }[]>();
  const othersOf = (session: Call['session']) =>
    (changes.get(personOf(session)) ?? []).filter(({ device }) => device !== session.device);
  const note = (session: Call['session']) => {
    const person = personOf(session);
    const last = [{ device: session.device, at: Date.now() }, ...othersOf(session)].slice(0, 2);
    changes.delete(person); // the next line puts it behind all others
    changes.set(person, last);
    const [oldest = ''] = changes.keys();
    if (changes.size > MAX_USERS) changes.delete(oldest);
  };
  const announced = CHANGES.map((name): [string, Answer] => {
    const answer = answers[name as keyof typeof answers] as Answer;
    const tellAndAnswer = (call: Call) => {
      note(call.session);
      call.tellOthers('repertoires-changed', {});
      return answer(call);
    };
    return [name, tellAndAnswer];
  });
  return {
    ...answers,
    ...Object.fromEntries(announced),
    'ot-have-changed': ({ data, session }) => ({
      haveChanged: othersOf(session).some(({ at }) => at > Number(data.since)),
    }),
  };
}

import { repertoireChanges } from '../../src/openings/repertoire-changes.ts';
import type { Answer, AnswersTo, Call } from '../answers.ts';
import type { AppMessages } from '../app-messages.ts';

const CHANGES = [...Object.keys(repertoireChanges), 'ot-delete-all-comments', 'import-repertoire-from-book'];

/** Makes the answers to changes of repertoires also tell the user's other devices, which may show them. */
export function announceChanges(answers: AnswersTo<AppMessages>): AnswersTo<AppMessages> {
  const announced = CHANGES.map((name): [string, Answer] => {
    const answer = answers[name as keyof typeof answers] as Answer;
    const tellAndAnswer = (call: Call) => {
      call.tellOthers('repertoires-changed', {});
      return answer(call);
    };
    return [name, tellAndAnswer];
  });
  return { ...answers, ...Object.fromEntries(announced) };
}

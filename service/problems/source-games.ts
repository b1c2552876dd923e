import type { problemMessages, SourceGameRecord } from '../../src/problems/problem-messages.ts';
import type { SomeAnswersTo } from '../answers.ts';
import type { ProblemContext } from './problem-context.ts';
import type { OwnGame, SourceGame } from './tactic.ts';

/** What stands in place of an event, for games between engines and for users' own. */
export const EVENT = 'Engine game';
export const OWN_EVENT = 'Practice game';

/** Answers where a problem comes from. Endgames are composed, and come from no game. */
export function sourceAnswers({ tactics, maySee }: ProblemContext) {
  return {
    'get-problem-source': ({ data, session }) => {
      const problem = tactics.find(data.problemId);
      const { source, own, toMove } = problem && maySee(session.userId, problem.id) ? problem : {};
      const sourceGame = own
        ? {
            ...players(own.game),
            toMove,
            game_id: own.gameId,
            date: own.game.date,
            event: own.game.event ?? OWN_EVENT,
            result: own.game.result,
          }
        : source && { ...players(source), toMove, game_id: source.game, date: '????.??.??', event: EVENT };
      return { problemId: Number(data.problemId), userGame: own !== undefined, sourceGame };
    },
  } satisfies SomeAnswersTo<typeof problemMessages>;
}

/** What is known of every game. */
const players = ({ white, black, opening, eco }: SourceGame | OwnGame): Partial<SourceGameRecord> => ({
  white,
  black,
  site: 'Deriri',
  opening_name: opening,
  eco,
});

import type { problemMessages, SourceGameRecord } from '../../src/problems/problem-messages.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { SomeAnswersTo } from '../answers.ts';
import { isOfAnother } from './own-games.ts';
import type { OwnGame, SourceGame } from './tactic.ts';
import type { Tactics } from './tactics.ts';

/** What stands in place of an event, for games between engines and for users' own. */
export const EVENT = 'Engine game';
export const OWN_EVENT = 'Practice game';

/** Answers where a problem comes from. Endgames are composed, and come from no game. */
export function sourceAnswers(tactics: Tactics, accounts: Accounts) {
  return {
    'get-problem-source': ({ data, session }) => {
      const problem = tactics.find(data.problemId);
      const isOpen = problem && !isOfAnother(problem, accounts.byId(session.userId));
      const { source, own, toMove } = isOpen ? problem : {};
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

import type { Accounts } from '../accounts/accounts.ts';
import type { Answers } from '../messages.ts';
import { isOfAnother } from './own-games.ts';
import type { Tactics } from './tactics.ts';

/** What stands for the event of an engines' game, and of a user's own. */
export const EVENT = 'Engine game';
export const OWN_EVENT = 'Practice game';

/** Tells where a problem comes from. Endgames are composed, and come from no game. */
export function sourceAnswers(tactics: Tactics, accounts: Accounts): Answers {
  return {
    'get-problem-source': ({ data, session }) => {
      const problem = tactics.find(data.problemId);
      const isOpen = problem && !isOfAnother(problem, accounts.byId(session.userId));
      const { source, own, toMove } = isOpen ? problem : {};
      const facts = own
        ? { game_id: own.gameId, date: own.game.date, event: OWN_EVENT, result: own.game.result }
        : { game_id: source?.game, date: '????.??.??', event: EVENT };
      const game = own?.game ?? source;
      const sourceGame = game && {
        ...facts,
        white: game.white,
        black: game.black,
        site: 'Deriri',
        opening_name: game.opening,
        eco: game.eco,
        toMove,
      };
      return { problemId: data.problemId, userGame: own !== undefined, sourceGame };
    },
  };
}

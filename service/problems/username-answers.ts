import type { usernameMessages } from '../../src/shell/frame/username-messages.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { AnswersTo } from '../answers.ts';
import { RATED_SETS } from './problem-sets.ts';
import type { Solvers } from './solvers.ts';
import { triesOf } from './tries.ts';

/** Answers what the tooltip of a user's name shows. It leaves out sets from books: what somebody reads is private. */
export function usernameAnswers(accounts: Accounts, solvers: Solvers): AnswersTo<typeof usernameMessages> {
  return {
    'get-user-tooltip-data': ({ data }) => {
      const user = accounts.byName(data.username);
      if (!user) return { errorResult: 'noSuchUser' };
      const { ratings, attempts } = solvers.find(user.id);
      const { sets } = triesOf(attempts);
      const ratingInfo = RATED_SETS.flatMap(({ id, name }) => {
        const rating = ratings[id];
        if (rating === undefined) return [];
        return [{ problem_set_name: name, rating: Math.round(rating), number_done: sets.get(id) ?? 0 }];
      });
      return { userInfo: { username: user.username }, ratingInfo };
    },
  };
}

import type { usernameMessages } from '../../src/shell/frame/username-messages.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { AnswersTo } from '../answers.ts';
import type { Rankings } from '../stats/rankings.ts';
import { RATED_SETS } from './problem-sets.ts';

/** Answers what the tooltip of a user's name shows. It leaves out sets from books: what somebody reads is private. */
export function usernameAnswers(accounts: Accounts, rankings: Rankings): AnswersTo<typeof usernameMessages> {
  return {
    'get-user-tooltip-data': ({ data }) => {
      const user = accounts.byName(data.username);
      if (!user) return { errorResult: 'noSuchUser' };
      const ratingInfo = RATED_SETS.flatMap(({ id, name }) => {
        const latest = rankings.inSet(id).latestOf(user.id);
        return latest
          ? [{ problem_set_name: name, rating: Math.round(latest.rating), number_done: latest.results }]
          : [];
      });
      return { userInfo: { username: user.username }, ratingInfo };
    },
  };
}

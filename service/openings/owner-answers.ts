import type { Call, Refusal, Unchecked } from '../answers.ts';
import type { Task } from '../storage/store.ts';
import type { Repertoires, UserRepertoires } from './repertoires.ts';

/**
 * Returns a function that makes answers about a user's own repertoires. They wait until long work on these is done: an
 * import may be running, and later messages rely on its moves.
 */
export function forOwners(repertoires: Repertoires) {
  return <Sent extends object, Reply extends object>(
    answer: (own: UserRepertoires, data: Unchecked<Sent>, userId: number) => ReturnType<Task<Reply>>,
  ) => {
    const take = (call: Call<Sent>): ReturnType<Task<Reply | Refusal>> => {
      const { userId } = call.session;
      if (!userId) return { errorResult: 'notLoggedIn' };
      const before = repertoires.work.whenDone(userId);
      return before === undefined
        ? answer(repertoires.of(userId), call.data, userId)
        : before.then(() => () => take(call));
    };
    return take;
  };
}

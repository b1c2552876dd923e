import type { Accounts, User } from '../accounts/accounts.ts';
import type { Tactics } from './tactics.ts';

/** Whether a user may see a problem. Others don't see those of private books and of somebody's own games. */
export type MaySee = (userId: number, problemId: unknown) => boolean;

interface Sources {
  tactics: Tactics;
  accounts: Accounts;
  books: { isOpenTo(user: User | undefined, bookId: number): boolean };
}

export const maySeeIn =
  ({ tactics, accounts, books }: Sources): MaySee =>
  (userId, problemId) => {
    const [problem, user] = [tactics.find(problemId), accounts.byId(userId)];
    const { book, own } = problem ?? {};
    return book ? books.isOpenTo(user, book.bookId) : !own || own.game.player === user?.username;
  };

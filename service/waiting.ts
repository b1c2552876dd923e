import { TARGET_TYPES } from '../src/board/comments/comment-messages.ts';
import { WAITING_KINDS, type Waiting, type WaitingKind } from '../src/shell/views/waiting-messages.ts';
import type { Accounts, User } from './accounts/accounts.ts';
import type { Comments } from './comments/comments.ts';
import type { Tactic } from './problems/tactic.ts';

/** A feature in which something can wait for a user. */
export interface Awaiting {
  waitingFor(user: User): Waiting[];
}

interface Sources {
  accounts: Accounts;
  playing: Awaiting;
  students: Awaiting;
  books: Awaiting & { authorsOf(bookId: number): number[] };
  repertoires: Awaiting;
  comments: Comments;
  tactics: { find(id: unknown): Pick<Tactic, 'book'> | undefined };
  endgames: { find(id: unknown): object | undefined };
}

/** Collects what is waiting for a user: the first of each kind, and how many there are, the most urgent first. */
export function waitingFor(userId: number, sources: Sources): WaitingKind[] {
  const { accounts, playing, students, books, repertoires } = sources;
  const user = accounts.byId(userId);
  if (!user) return [];
  const features = [playing, students, books, repertoires].flatMap((feature) => feature.waitingFor(user));
  const kinds = new Map<Waiting['kind'], WaitingKind>();
  for (const waiting of [...features, ...answersFor(user, sources)]) {
    const known = kinds.get(waiting.kind);
    if (known) known.count++;
    else kinds.set(waiting.kind, { ...waiting, count: 1 });
  }
  return WAITING_KINDS.flatMap((kind) => kinds.get(kind) ?? []);
}

/** What others have written for a user. Answers on openings are left out, because no address leads to a position. */
function answersFor(user: User, { books, comments, tactics, endgames }: Sources) {
  return comments.unseenAnswers(user.id).flatMap(({ type, target, username }): Waiting[] => {
    const about = { id: target, username };
    if (type === TARGET_TYPES.playgm) return [{ kind: 'master-game-comment', ...about }];
    if (type !== TARGET_TYPES.problem) return [];
    const tactic = tactics.find(target);
    if (!tactic) return endgames.find(target) ? [{ kind: 'endgames-comment', ...about }] : [];
    const { bookId } = tactic.book ?? {};
    if (bookId === undefined) return [{ kind: 'tactics-comment', ...about }];
    return [{ kind: books.authorsOf(bookId).includes(user.id) ? 'book-comment' : 'tactics-comment', ...about }];
  });
}

import type { Waiting } from '../../src/shell/views/waiting-messages.ts';
import type { Accounts, User } from '../accounts/accounts.ts';
import type { Store } from '../storage/store.ts';
import { recordsWhere } from '../storage/tracking.ts';

/** A student has named a coach, who may have confirmed it. */
export interface Bond {
  coachId: number;
  studentId: number;
  confirmed: boolean;
  /** The ids of the content that the coach has given to the student. */
  contents: string[];
}

/** A coach's decision about a student, or a student's about a coach. */
interface News {
  /** Who is to be told. */
  userId: number;
  /** Who has decided. */
  byId: number;
  kind: Waiting['kind'];
  /** The bond that has ended. It can be restored until the news is seen. */
  ended?: Bond;
}

/** Tells students and coaches what the other side has decided, until they have seen it. Only the latest counts. */
export class CoachingNews {
  /** By the ids of who is told and who has decided. */
  private readonly _news: Record<string, News>;
  private readonly _accounts: Accounts;

  constructor(store: Store, part: string, accounts: Accounts) {
    this._news = store.records(part);
    this._accounts = accounts;
  }

  waitingFor({ id }: User): Waiting[] {
    const news = recordsWhere(this._news, ({ userId }) => userId === id);
    return news.map(({ kind, byId }) => ({ kind, username: this._accounts.byId(byId)?.username }));
  }

  tell(news: News): void {
    this._news[`${news.userId} ${news.byId}`] = news;
  }

  /** Whether the user hasn't seen this news yet. */
  has(userId: number, byId: number, kind: News['kind']): boolean {
    return this._news[`${userId} ${byId}`]?.kind === kind;
  }

  /** Removes news that was seen, or no longer holds. Returns it, if there was any. */
  forget(userId: number, byId: number | undefined): News | undefined {
    const key = `${userId} ${byId}`;
    const news = this._news[key];
    delete this._news[key];
    return news;
  }
}

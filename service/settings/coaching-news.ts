import type { Waiting } from '../../src/shell/views/waiting-messages.ts';
import type { Accounts, User } from '../accounts/accounts.ts';
import { recordsWhere } from '../storage/tracking.ts';
import type { Store } from '../store.ts';

/** A student has named a coach. */
export interface Bond {
  coachId: number;
  studentId: number;
  confirmed: boolean;
  /** The ids of what the coach has given to the student. */
  contents: string[];
}

/** What somebody has decided about his student, or about his coach. */
interface News {
  /** Who is to be told. */
  userId: number;
  /** Who has decided. */
  byId: number;
  kind: Waiting['kind'];
  /** What has ended, as it was. Until the news is seen it can be taken back. */
  ended?: Bond;
}

/** Tells students what their coaches have decided, or the other way round, until they have seen it. Only the latest counts. */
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

  /** Whether that is what the user still has to hear. */
  has(userId: number, byId: number, kind: News['kind']): boolean {
    return this._news[`${userId} ${byId}`]?.kind === kind;
  }

  /** He has seen it, or it no longer holds. Gives what he had not seen until now. */
  forget(userId: number, byId: number | undefined): News | undefined {
    const key = `${userId} ${byId}`;
    const news = this._news[key];
    delete this._news[key];
    return news;
  }
}

import { english } from '../../src/foundation/i18n/english.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { Call, Data } from '../messages.ts';
import type { Attempt } from '../problems/solvers.ts';
import { preferencesOf } from '../settings/preferences.ts';
import { badge, type Emblem } from './badges.ts';
import { type Records, recordsOf } from './records.ts';

/** Goals of one kind, each a level above the one before. The app translates the texts. */
interface Goals {
  record: keyof Records;
  values: number[];
  emblem: Emblem;
  texts: { display_name: string; description: string };
}

const GOALS: Goals[] = [
  {
    record: 'solved',
    values: [1],
    emblem: 'pawn',
    texts: english({ display_name: 'First problem', description: 'You have solved your first problem.' }),
  },
  {
    record: 'solved',
    values: [10, 50, 250, 1000, 5000],
    emblem: 'squares',
    texts: english({ display_name: '{VALUE} problems', description: 'You have solved {VALUE} problems.' }),
  },
  {
    record: 'run',
    values: [5, 10, 20, 40, 80],
    emblem: 'tick',
    texts: english({
      display_name: '{VALUE} in a row',
      description: 'You have solved {VALUE} problems without a mistake.',
    }),
  },
  {
    record: 'days',
    values: [3, 7, 30, 100, 365],
    emblem: 'flame',
    texts: english({ display_name: '{VALUE} days', description: 'You have trained on {VALUE} days in a row.' }),
  },
  {
    record: 'rating',
    values: [1600, 1750, 1900, 2050, 2200],
    emblem: 'steps',
    texts: english({ display_name: 'Rating {VALUE}', description: 'You have reached a rating of {VALUE}.' }),
  },
  {
    record: 'endgames',
    values: [5, 25, 100, 300, 1000],
    emblem: 'crown',
    texts: english({ display_name: '{VALUE} endgames', description: 'You have won {VALUE} endgames.' }),
  },
];
const POINTS = [10, 25, 50, 100, 250];

/** The achievements that the last of somebody's attempts has earned. */
export function earnedByLast(attempts: readonly Attempt[]): Data[] {
  const before = recordsOf(attempts.slice(0, -1));
  const now = recordsOf(attempts);
  return GOALS.flatMap((goals) => {
    const { record, values } = goals;
    return values.flatMap((value, i) =>
      before[record] < value && now[record] >= value ? [achievement(goals, value, i + 1)] : [],
    );
  });
}

function achievement({ record, emblem, texts, values }: Goals, value: number, level: number): Data {
  return {
    name: `${record}-${value}`,
    ...texts,
    placeholders_data: [['VALUE', String(value)]],
    level,
    points: POINTS[level - 1],
    achieved_value: value,
    show_one_badge_for_session: true, // it comes again with a result that is sent again
    ...badge(emblem, level, values.length > 1 ? String(value) : ''),
  };
}

/** Tells users what they have just earned, unless they don't want to hear of it. Guests earn nothing. */
export class Achievements {
  private readonly _accounts: Accounts;

  constructor(accounts: Accounts) {
    this._accounts = accounts;
  }

  /** Call it after each new attempt, and again when its result is. */
  announce(attempts: readonly Attempt[], { session, tell }: Pick<Call, 'session' | 'tell'>): void {
    const user = this._accounts.byId(session.userId);
    if (!user || !preferencesOf(user).achievement_notifications) return;
    const achievements = earnedByLast(attempts);
    if (achievements.length > 0) tell('achievements-completed', { achievements });
  }
}

import { DAY } from '../../src/foundation/time/units.ts';
import type { StreakUpdate, streakMessages } from '../../src/stats/achievements/streak-messages.ts';
import type { AnswersTo } from '../answers.ts';
import { wholeNumber } from '../input/whole-number.ts';
import type { Solver, Solvers } from '../problems/solvers.ts';
import { noteTimeZone } from '../problems/time-zones.ts';
import { type Dated, LocalDays } from '../stats/days.ts';
import { Streaks } from '../stats/streaks.ts';
import type { Store } from '../storage/store.ts';
import { untracked } from '../storage/tracking.ts';

export function streakAnswers(solvers: Solvers, activeDays: ActiveDays): AnswersTo<typeof streakMessages> {
  return {
    'request-global-streak-data': ({ data, session }) => {
      noteTimeZone(solvers.of(session), session, data.timeZone);
      return activeDays.streakOf(session.userId);
    },
  };
}

/** The times of the first and the last activity that count for a day. */
interface Span {
  from: number;
  to: number;
}

export interface ActiveDay extends Span {
  /** Numbered as by `LocalDays`. */
  day: number;
}

interface Sources {
  /** Finds the time zones of a user. */
  solvers: { find(userId: number): Pick<Solver, 'timeZone' | 'devices'> };
  /** Everything that a user has done, in any order. Only asked before the first day is stored. */
  pastOf(userId: number): readonly Dated[];
  /** Called with each day that counts from now on. */
  begun(userId: number, day: number): void;
}

/**
 * Knows on which days each user has trained or played. Everything that shows days in a row asks here. A new kind of
 * training must call `note`, and be added to `deedsOf`. Guests have no such days.
 */
export class ActiveDays {
  private readonly _store: Store;
  private readonly _sources: Sources;

  constructor(store: Store, sources: Sources) {
    this._store = store;
    this._sources = sources;
  }

  /** Notes that a user was active. Returns the day for which this counts. */
  note(userId: number, time = Date.now()): number | undefined {
    if (!userId) return undefined;
    const at = wholeNumber(time, Date.now()); // a device's clock may be ahead
    // The past, which is then read, may already contain this activity. The day is new nevertheless.
    const isFirst = isEmpty(this._stored(userId));
    const spans = this._spansOf(userId);
    const day = this._dayAt(userId, at, spans);
    if (widen(spans, day, at) || isFirst) this._sources.begun(userId, day);
    return day;
  }

  /** The active days of a user, the oldest first. */
  of(userId: number): ActiveDay[] {
    // Objects keep such keys in rising order.
    return Object.entries(untracked(this._spansOf(userId))).map(([day, span]) => ({ day: Number(day), ...span }));
  }

  /** On how many days in a row a user was active. */
  streakOf(userId: number): StreakUpdate {
    const streaks = new Streaks(this.of(userId).map(({ day }) => day));
    const today = this.todayOf(userId);
    return { globalStreak: { currentStreak: streaks.lengthAt(today), okToday: streaks.has(today) } };
  }

  /** The day for which it counts if the user is active now. */
  todayOf(userId: number): number {
    return this._dayAt(userId, Date.now());
  }

  /** The days where the user is, whoever is looking. */
  clockOf(userId: number): LocalDays {
    return new LocalDays({ timeZone: this._sources.solvers.find(userId).timeZone });
  }

  /**
   * The day for which an activity counts. This is the user's date, unless it would leave a day out that wasn't skipped. A
   * day was skipped only if it passed without activity on the clocks of all devices, and if 24 hours lie between the
   * activities around it.
   */
  private _dayAt(userId: number, at: number, all = this._spansOf(userId)): number {
    const clock = this.clockOf(userId);
    const date = clock.numberOf(at);
    const spans = untracked(all);
    const lastDay = Number(Object.keys(spans).findLast((day) => (spans[day]?.from ?? 0) <= at));
    const last = spans[lastDay];
    if (!last) return date;
    // Whatever day the user's last activity on this date has counted for, the date counts already.
    if (at <= last.to || clock.numberOf(last.to) === date) return lastDay;
    const { devices = [] } = this._sources.solvers.find(userId);
    const clocks = [clock, ...devices.map((device) => new LocalDays(device))];
    const midnights = Math.min(...clocks.map((each) => each.numberOf(at) - each.numberOf(last.to)));
    const isDaySkipped = midnights > 1 && at - last.to >= DAY;
    return Math.max(lastDay, isDaySkipped ? date : Math.min(date, lastDay + 1));
  }

  private _stored(userId: number): Record<string, Span> {
    return this._store.records(`active days of ${userId}`);
  }

  private _spansOf(userId: number): Record<string, Span> {
    const spans = this._stored(userId);
    if (!isEmpty(spans)) return spans;
    const clock = this.clockOf(userId);
    const past: Record<string, Span> = {};
    for (const deed of this._sources.pastOf(userId)) widen(past, clock.dayOf(deed), deed.at);
    return Object.assign(spans, past);
  }
}

const isEmpty = (spans: Record<string, Span>) => Object.keys(untracked(spans)).length === 0;

/** Lets a day contain an instant. Returns whether the day is new. */
function widen(spans: Record<string, Span>, day: number, at: number): boolean {
  const span = spans[day];
  if (!span) spans[day] = { from: at, to: at };
  else if (at < span.from) span.from = at;
  else if (at > span.to) span.to = at;
  return !span;
}

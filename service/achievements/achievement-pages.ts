import type { ActivityRecord, ActivityReply } from '../../src/stats/achievements/achievement-activity.ts';
import type { AchievementsReply, ListedAchievement } from '../../src/stats/achievements/achievement-timeline.ts';
import type { Accounts, User } from '../accounts/accounts.ts';
import type { Data } from '../answers.ts';
import { LongWork } from '../limits/long-work.ts';
import type { Client } from '../limits/turns.ts';
import type { Route } from '../net/http.ts';
import { ratedSetsOf } from '../problems/problem-sets.ts';
import type { Students } from '../settings/students.ts';
import type { Statistics } from '../stats/statistics.ts';
import { maySee } from '../stats/viewers.ts';
import { allAchievements } from './achievements.ts';
import type { ActiveDay, ActiveDays } from './active-days.ts';
import { activityFigures, type Deed } from './activity.ts';
import { type DeedSources, deedsOf, GLOBAL } from './deeds.ts';

/** The sub-domain that sums up a type. */
const ANY = -1;

interface Sources extends DeedSources {
  accounts: Accounts;
  students: Students;
  statistics: Statistics;
  activeDays: ActiveDays;
}

/** The requests of the panels that show achievements. They come as forms, from the user or a coach. */
export function achievementRoutes(sources: Sources): Record<string, Route> {
  const { accounts, statistics } = sources;
  const work = new LongWork();
  const forUser =
    (answer: (user: User, data: Data, client: Client) => object): Route =>
    async ({ data, session, client }) => {
      const user = data.username ? accounts.byName(data.username) : accounts.byId(Number(data.userId));
      const wanted = data.coachView ? 'studentAchievements' : 'achievements';
      if (!user || !maySee(statistics.viewerOf(session, user), wanted)) return { data: { error: 'noAccess' } };
      return { data: { result: await answer(user, data, client) } };
    };
  return {
    'POST /api/achievements': forUser((user, { coachView, includeUnachieved }, client) => {
      if (coachView) return work.do(client, studentAchievements(user, sources));
      const all = achievementsOf(user, sources);
      return withPictures(includeUnachieved ? all : all.filter(isEarned));
    }),
    'POST /api/activity-data': forUser((user, _, client) => work.do(client, activitiesOf(user, sources))),
    // There are no training targets yet.
    'POST /api/training_targets': forUser(() => ({ targets: [] })),
    'DELETE /api/*': () => ({ data: { error: 'noSuchTarget' } }),
  };
}

const isEarned = ({ completed_time: time }: ListedAchievement) => Boolean(time);

function achievementsOf({ id, username }: User, { solvers, activeDays }: Sources): ListedAchievement[] {
  return allAchievements(solvers.attemptsOf(id), activeDays.of(id)).map((record) => ({ ...record, username }));
}

/** What a coach's students have earned, the latest first. Worked out step by step. */
function* studentAchievements(coach: User, sources: Sources): Generator<void, AchievementsReply> {
  const earned: ListedAchievement[] = [];
  for (const id of sources.students.confirmedOf(coach.id)) {
    const student = sources.accounts.byId(id);
    if (student) earned.push(...achievementsOf(student, sources).filter(isEarned));
    yield;
  }
  return withPictures(earned.sort((a, b) => Number(b.completed_time) - Number(a.completed_time)));
}

/** Badges that look alike share their picture. */
function withPictures(records: ListedAchievement[]): AchievementsReply {
  const names = new Map<string, string>();
  const achievements = records.map(({ svg_string = '', ...record }) => {
    const badge_name = names.get(svg_string) ?? `badge-${names.size + 1}`;
    names.set(svg_string, badge_name);
    return { ...record, badge_name };
  });
  return { achievements, badgeReferences: Object.fromEntries([...names].map(([picture, name]) => [name, picture])) };
}

/** Works out all figures step by step, because a user may have done a hundred thousand things. */
function* activitiesOf(user: User, sources: Sources): Generator<void, ActivityReply> {
  const { activeDays } = sources;
  const clock = activeDays.clockOf(user.id);
  const today = activeDays.todayOf(user.id);
  const days = activeDays.of(user.id);
  const activities: ActivityRecord[] = [];
  const kinds = deedsOf(user, sources);
  for (const [type, deeds] of kinds) {
    noteDays(deeds, days);
    for (const id of [ANY, ...ratedSetsOf(type)]) {
      yield;
      const some = id === ANY ? deeds : deeds.filter(({ setId }) => setId === id);
      activities.push(...activityFigures(type, id, some, clock, today));
    }
  }
  yield;
  const all = kinds.flatMap(([, deeds]) => deeds).sort((a, b) => a.at - b.at);
  yield;
  // Days also count if their deeds were deleted since, such as the answers in a repertoire.
  const active = days.map(({ day }) => day);
  activities.push(...activityFigures(GLOBAL, 0, all, clock, today, active));
  return { activities };
}

/** Notes for which day of the user each deed has counted. Both lists are in chronological order. */
function noteDays(deeds: readonly Deed[], days: readonly ActiveDay[]): void {
  let i = 0;
  for (const deed of deeds) {
    while ((days[i + 1]?.from ?? Number.POSITIVE_INFINITY) <= deed.at) i++;
    deed.day ??= days[i]?.day;
  }
}

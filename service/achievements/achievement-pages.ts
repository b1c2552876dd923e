import type { ActivityRecord, ActivityReply } from '../../src/stats/achievements/achievement-activity.ts';
import type { AchievementsReply } from '../../src/stats/achievements/achievement-timeline.ts';
import type { Accounts, User } from '../accounts/accounts.ts';
import type { Data } from '../answers.ts';
import type { Route } from '../net/http.ts';
import { ENDGAME, ratedSetsOf, TACTIC } from '../problems/problem-sets.ts';
import type { Statistics } from '../stats/statistics.ts';
import { allAchievements } from './achievements.ts';
import { activityFigures } from './activity.ts';

/** `PLAYING` is an activity type besides tactics and endgames, `ANY` the sub-domain that sums up a type. */
const PLAYING = 2;
const ANY = -1;

/** The requests of the panels that show achievements. They come as forms, from the user or a coach. */
export function achievementRoutes(accounts: Accounts, statistics: Statistics): Record<string, Route> {
  const forUser =
    (answer: (user: User, data: Data) => object): Route =>
    ({ data, session }) => {
      const user = data.username ? accounts.byName(data.username) : accounts.byId(Number(data.userId));
      if (!user || statistics.viewerOf(session, user) === 'other') return { data: { error: 'noAccess' } };
      return { data: { result: answer(user, data) } };
    };
  return {
    'POST /api/achievements': forUser((user, { includeUnachieved }) =>
      achievementsOf(user, statistics, Boolean(includeUnachieved)),
    ),
    'POST /api/activity-data': forUser((user): ActivityReply => ({ activities: activitiesOf(user, statistics) })),
    // There are no training targets yet.
    'POST /api/training_targets': forUser(() => ({ targets: [] })),
    'DELETE /api/*': () => ({ data: { error: 'noSuchTarget' } }),
  };
}

/** Badges that look alike share their picture. */
function achievementsOf(user: User, statistics: Statistics, withUnachieved: boolean): AchievementsReply {
  const names = new Map<string, string>();
  const attempts = statistics.attemptsOf(user).map(({ attempt }) => attempt);
  const all = allAchievements(attempts, statistics.daysOf(user));
  const wanted = withUnachieved ? all : all.filter(({ completed_time: time }) => time);
  const achievements = wanted.map(({ svg_string = '', ...record }) => {
    const badge_name = names.get(svg_string) ?? `badge-${names.size + 1}`;
    names.set(svg_string, badge_name);
    return { ...record, badge_name, username: user.username };
  });
  return { achievements, badgeReferences: Object.fromEntries([...names].map(([picture, name]) => [name, picture])) };
}

function activitiesOf(user: User, statistics: Statistics): ActivityRecord[] {
  const days = statistics.daysOf(user);
  const today = statistics.todayOf(user);
  const attempts = statistics.attemptsOf(user).map(({ attempt }) => {
    const { type, setId, at, day, correct, seconds, rating, problemRating } = attempt;
    return { type, setId, deed: { at, day, isGood: correct, seconds, rating, opponent: problemRating } };
  });
  const games = statistics.gamesOf(user).map(({ at, score, seconds, rating, opponentRating }) => {
    return { at, isGood: score === 1, seconds, rating, opponent: opponentRating };
  });
  const solved = [TACTIC, ENDGAME].flatMap((type) => {
    return [ANY, ...ratedSetsOf(type)].flatMap((id) => {
      const some = attempts.filter((attempt) => attempt.type === type && (id === ANY || attempt.setId === id));
      const deeds = some.map(({ deed }) => deed);
      return activityFigures(type, id, deeds, days, today);
    });
  });
  return [...solved, ...activityFigures(PLAYING, ANY, games, days)];
}

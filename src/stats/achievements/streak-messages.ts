import { exchange, news } from '../../foundation/net/ask.ts';

/** On how many days in a row the user was active. */
export interface StreakUpdate {
  globalStreak?: { currentStreak: number; okToday: boolean };
}

/** Besides the answer, each result that counts brings the news. */
export const streakMessages = {
  'request-global-streak-data': exchange<{ timeZone: string | null }, StreakUpdate>({ reply: 'global-streak-update' }),
  'global-streak-update': news<StreakUpdate>(),
};

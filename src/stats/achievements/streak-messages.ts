import { exchange, news } from '../../foundation/net/ask.ts';

/** The number of days in a row on which the user was active. */
export interface StreakUpdate {
  globalStreak?: { currentStreak: number; okToday: boolean };
}

/** `global-streak-update` answers the request. It also arrives when another day begins to count. */
export const streakMessages = {
  'request-global-streak-data': exchange<{ timeZone: string | null }, StreakUpdate>({
    reply: 'global-streak-update',
    isSentOnce: true,
  }),
  'global-streak-update': news<StreakUpdate>(),
};

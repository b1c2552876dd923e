import { news } from '../../foundation/net/ask.ts';
import type { AchievementNews } from './achievement-record.ts';
import type { TargetProgress } from './target-entry.ts';

/** Messages about training targets. Our own service has no targets yet, and never sends them. */
export const targetMessages = {
  'target-complete': news<TargetProgress>(),
  'target-progress': news<TargetProgress>(),
  'target-missed-deadline': news<TargetProgress>(),
  'target-period-reset': news<TargetProgress>(),
};

/** The service's messages about the user's progress. */
export const noticeMessages = {
  'achievements-completed': news<AchievementNews>(),
  ...targetMessages,
};

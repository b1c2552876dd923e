import { news } from '../../foundation/net/ask.ts';
import type { AchievementNews } from './achievement-record.ts';
import type { TargetProgress } from './target-entry.ts';

/** What the service tells a user of his progress. */
export const noticeMessages = {
  'achievements-completed': news<AchievementNews>(),
  'target-complete': news<TargetProgress>(),
  'target-progress': news<TargetProgress>(),
  'target-missed-deadline': news<TargetProgress>(),
  'target-period-reset': news<TargetProgress>(),
};

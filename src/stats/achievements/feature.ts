import type { AppFeature } from '../../shell/app-feature.ts';
import { feature } from '../../shell/views/feature-markup.ts';

/** Counts the days on end on which a player has trained. */
export const streak: AppFeature = {
  tag: 'achievement-streak',
  load: () => import('./achievement-streak.ts'),
  badge: ({ uid, port }) =>
    feature('achievement-streak', { ssl: 'true', websocketPort: port, baseDir: '/', userId: uid }),
};

/*
 * Hooks the notifier into the shell: its code and its settings tab are imported only when the
 * shell calls for them, and `beside` hands over the user's method as an attribute.
 */
import type { AppFeature } from '../../shell/app-feature.ts';
import { featureMarkup } from '../../shell/views/feature-markup.ts';

/** Tells users of their new achievements, in every view. */
export const achievements: AppFeature = {
  tag: 'achievement-notifier',
  load: () => import('./notifiers.ts'),
  beside: ({ data, uid, port, tactics }) =>
    featureMarkup('achievement-notifier', {
      baseDir: data.modulesBase,
      ssl: 'true',
      userId: uid,
      websocketPort: port,
      notifyMethod: tactics.achievementNotifyMethod,
    }),
  settings: () => import('./settings.ts'),
};

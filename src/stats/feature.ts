import { english } from '../foundation/i18n/english.ts';
import { loadTextsOf } from '../foundation/i18n/load-catalogue.ts';
import { translate, translateSub } from '../foundation/i18n/translate.ts';
import type { AppFeature } from '../shell/app-feature.ts';
import { feature } from '../shell/views/feature-markup.ts';

/** The dashboard with all figures of a player. */
export const statistics: AppFeature = {
  tag: 'ov-stats',
  load: () => loadTextsOf('stats', 'openings').then(() => import('./index.ts')),
  title: english('Statistics'),
  address: '/stats',
  needsAccount: true,
  siteSection: {
    ownPage: english('Your statistics'),
    missing: (USERNAME) => ({
      title: translate('Player not found'),
      text: translateSub('There is no player with the name "{USERNAME}".', { USERNAME }),
    }),
  },
};

/** Counts the days on end on which a player has trained. */
export const streak: AppFeature = {
  tag: 'achievement-streak',
  load: () => import('./achievements/achievement-streak.ts'),
  badge: ({ uid, port }) =>
    feature('achievement-streak', { ssl: 'true', websocketPort: port, baseDir: '/', userId: uid }),
};

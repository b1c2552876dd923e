import { english } from '../foundation/i18n/english.ts';
import { loadTextsOf } from '../foundation/i18n/load-catalogue.ts';
import { translate, translateSub } from '../foundation/i18n/translate.ts';
import { Logger } from '../foundation/logger.ts';
import { statisticsOf } from '../foundation/net/web-site.ts';
import type { AppFeature } from '../shell/app-feature.ts';
import { siteEntry } from '../shell/frame/drawer.ts';
import { featureMarkup } from '../shell/views/feature-markup.ts';

const log = new Logger('ov-stats');

/** The dashboard with all figures of a player. */
export const statistics: AppFeature = {
  tag: 'ov-stats',
  load() {
    // The charts are larger than all the rest, and would delay the requests for the figures if they loaded later. If
    // this fails, the first chart loads them again.
    import('./charts/chart-library.ts').catch((error) => log.warn(error, 'no charts yet'));
    return loadTextsOf('stats', 'openings').then(() => import('./index.ts'));
  },
  title: english('Statistics'),
  address: '/stats',
  needsAccount: true,
  drawer: ({ uid, username }) => uid > 0 && siteEntry(statisticsOf(username), 'bar_chart', translate('Statistics')),
  siteSection: {
    ownPage: english('Your statistics'),
    missing: (USERNAME) => ({
      title: translate('Player not found'),
      text: translateSub('There is no player with the name "{USERNAME}".', { USERNAME }),
    }),
  },
};

/** Shows on how many days in a row the user has trained. */
export const streak: AppFeature = {
  tag: 'achievement-streak',
  load: () => import('./achievements/achievement-streak.ts'),
  badge: ({ uid, port }) =>
    featureMarkup('achievement-streak', { ssl: 'true', websocketPort: port, baseDir: '/', userId: uid }),
};

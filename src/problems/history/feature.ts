/*
 * Describes the solving history to the shell, with markup that carries the socket's port and a
 * screen that loads on demand.
 */
import { english } from '../../foundation/i18n/english.ts';
import type { AppFeature } from '../../shell/app-feature.ts';
import { featureMarkup } from '../../shell/views/feature-markup.ts';
import type { ProblemsHistory } from './problems-history.ts';

/** The list of the user's attempts at problems. */
export const solvingHistory: AppFeature = {
  tag: 'problems-history',
  load: () => import('./problems-history.ts'),
  title: english('Solving history'),
  address: '/chess-statistics',
  needsAccount: true,
  view: 'stats',
  wayBack: 'joined',
  content: ({ port }) => featureMarkup('problems-history', { websocketPort: port }),
  opened(history: ProblemsHistory, { isFirst }) {
    // The first visit needs no refresh, since the element asks for its rows by itself.
    if (!isFirst) history.refresh();
  },
  square: { label: english('Solving history'), pieces: 'R' },
};

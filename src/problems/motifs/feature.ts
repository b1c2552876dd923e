/*
 * Describes the motif lessons to the app shell; the explorer's code is imported only when `load`
 * is called.
 */
import { english } from '../../foundation/i18n/english.ts';
import type { AppFeature } from '../../shell/app-feature.ts';

/** The lessons on motifs. */
export const motifs: AppFeature = {
  tag: 'ov-motifs-new',
  load: () => import('./motif-explorer.ts'),
  title: english('Motifs'),
  address: '/chess-motifs',
  siteSection: { lacksHeading: true },
};

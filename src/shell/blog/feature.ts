import { english } from '../../foundation/i18n/english.ts';
import type { AppFeature } from '../app-feature.ts';

/** The blog of the web site. */
export const blog: AppFeature = {
  tag: 'ov-blog',
  load: () => import('./blog.ts'),
  title: english('Blog'),
  address: '/blog',
  siteSection: { lacksHeading: true },
};

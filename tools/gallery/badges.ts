/*
 * Draws one section per emblem, each with a row of five badges for the levels 1 to 5. The
 * service's own badge function makes each picture, and its fields are merged into the data from
 * which the badge element's markup is built.
 */
import '../../src/stats/achievements/achievement-badge.ts';
import { badge, type Emblem } from '../../service/achievements/badges.ts';
import { html } from '../../src/foundation/markup.ts';
import { featureMarkup } from '../../src/shell/views/feature-markup.ts';
import { addSection } from './section.ts';

const EMBLEMS: Emblem[] = ['pawn', 'squares', 'tick', 'flame', 'steps', 'crown'];

/** Shows each badge on every level. */
export function show(page: Element): void {
  for (const emblem of EMBLEMS) {
    const badges = [1, 2, 3, 4, 5].map((level) => {
      const picture = badge(emblem, level, emblem === 'pawn' ? '' : '1000');
      return featureMarkup(
        'achievement-badge',
        { appendBadgeName: 'true' },
        { display_name: emblem, level, ...picture },
      );
    });
    addSection(page, emblem, html`<div class="row">${badges}</div>`);
  }
}

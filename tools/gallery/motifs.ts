import '../../src/main.ts';
import { html } from '../../src/foundation/markup.ts';
import { Page } from '../../src/shell/frame/page.ts';
import { addSection } from './section.ts';

/** Shows the motif explorer like a page that hosts it: places the element, and lets the page controller start it. */
export function show(page: Element): void {
  const type = new URLSearchParams(location.search).get('type') ?? 'tactics';
  addSection(page, 'Motifs', html`<ov-motifs-new tag-types="${type}"></ov-motifs-new>`);
  Page.bootstrapMotifs();
}

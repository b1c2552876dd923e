import './waiting-list.css';
import { translateSub } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { onWebSite, siteLink } from '../../foundation/net/web-site.ts';
import { glyph } from '../../ui/controls/glyph.ts';
import { appFeatures } from '../app-feature.ts';
import type { StartData } from '../start/load-data.ts';
import type { WaitingKind } from './waiting-messages.ts';

/** The text for the first thing of a kind, with the number of the others. */
export function firstOf({ username: USERNAME, title: TITLE, count }: WaitingKind, text: string): string {
  return translateSub(text, { USERNAME, TITLE }) + (count > 1 ? ` +${count - 1}` : '');
}

/** The list of what waits for the user, with a link for each kind. */
export function waitingList({ data }: StartData): Markup {
  return html`<ul class="ov-home-waiting" aria-live="polite">${linesOf(data.waiting)}</ul>`;
}

/** The lines of the list. */
export function linesOf(waiting: readonly WaitingKind[] = []): Markup {
  return html`${waiting.map(lineOf)}`;
}

function lineOf(waiting: WaitingKind): Markup | undefined {
  const feature = appFeatures.find((each) => each.waiting?.[waiting.kind]);
  const [text, address = ''] = feature?.waiting?.[waiting.kind]?.(waiting) ?? [];
  if (!text) return undefined;
  const link = feature?.siteSection ? siteLink(onWebSite(address)) : html`href="${address}"`;
  const arrow = glyph('navigate_next');
  return html`<li><a ${link}><span>${text}</span>${arrow}</a></li>`;
}

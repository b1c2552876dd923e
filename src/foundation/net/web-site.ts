import { html, type Markup } from '../markup.ts';
import { AjaxRequest } from './http.ts';

/** The address of a page on the web site, which is where the requests go unless the build names another origin. */
export function onWebSite(path: string): string {
  return (import.meta.env.DERIRI_WEB_SITE || AjaxRequest.SERVER_PREFIX) + path;
}

/** The address of a player's statistics on the web site. */
export function statisticsOf(username: string): string {
  return onWebSite(`/stats/${encodeURIComponent(username)}/`);
}

/** The attributes of a link to the web site. It opens in place of the app, and "Back" returns. */
export const siteLink = (address: string): Markup => html`href="${address}" target="_self" rel="external"`;

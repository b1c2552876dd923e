import { translate } from '../foundation/i18n/translate.ts';
import { html, type Markup } from '../foundation/markup.ts';
import { appFeatures } from './app-feature.ts';

/** The page for an address of the web site that has nothing for this user, with a link to go on. */
export function missingPage(pathname: string, isGuest: boolean): Markup {
  const [, section, name] = pathname.split('/');
  const sections = appFeatures.filter(({ siteSection }) => siteSection);
  const around = sections.find(({ address }) => address === `/${section}`);
  const { title, text } = (name && around?.siteSection?.missing?.(readable(name))) || {
    title: translate('Page not found'),
    text: translate('There is no such page, or you have to log in to see it.'),
  };
  const next = around ?? sections.find(({ siteSection }) => siteSection?.ownPage);
  const way = (address: string | undefined, label: string) =>
    html`<a class="ov-text-button ov-text-button--raised" href="${address}">${label}</a>`;
  return html`<div class="ov-site-note" role="alert">
    <h1>${title}</h1><p>${text}</p>
    ${isGuest ? way('/login-register', translate('Log in')) : next && way(next.address, translate(next.siteSection?.ownPage ?? next.title))}</div>`;
}

/** Decodes a part of an address. Returns it unchanged if it can't be decoded. */
function readable(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}

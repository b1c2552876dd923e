import { translate, translateSub } from '../foundation/i18n/translate.ts';
import { html, type Markup } from '../foundation/markup.ts';

/** What stands at an address of the web site that has nothing for this user, and the way on from there. */
export function missingPage(pathname: string, isGuest: boolean): Markup {
  const [, section, name] = pathname.split('/');
  const isPlayer = section === 'stats' && name;
  const text = isPlayer
    ? translateSub('There is no player with the name "{USERNAME}".', { USERNAME: readable(name) })
    : translate('There is no such page, or you have to log in to see it.');
  const way = (address: string, label: string) =>
    html`<a class="ov-text-button ov-text-button--raised" href="${address}">${label}</a>`;
  return html`<div class="ov-site-note" role="alert">
    <h1>${isPlayer ? translate('Player not found') : translate('Page not found')}</h1><p>${text}</p>
    ${isGuest ? way('/login-register', translate('Log in')) : way('/stats', translate('Your statistics'))}</div>`;
}

/** An address may hold signs that are no text. */
function readable(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}

import './site-page.css';
import { setDateLocale } from '../foundation/i18n/date-locale.ts';
import { loadCatalogue } from '../foundation/i18n/load-catalogue.ts';
import { translate } from '../foundation/i18n/translate.ts';
import { Logger } from '../foundation/logger.ts';
import { fill, html, type Markup } from '../foundation/markup.ts';
import { HttpError, postJson } from '../foundation/net/http.ts';
import { loadIcons } from '../foundation/page/lost-icons.ts';
import { nameView } from '../foundation/page/title.ts';
import { loadLater } from '../ui/chunks.ts';
import { glyph } from '../ui/controls/glyph.ts';
import { appFeatures } from './app-feature.ts';
import { tellOfDelays } from './frame/delay-notice.ts';
import { Page } from './frame/page.ts';
import { endLoading } from './start/end-loading.ts';
import { requestStartData, type StartData } from './start/load-data.ts';
import { restartWhenAnswered } from './start/restart.ts';
import { featureMarkup } from './views/feature-markup.ts';

const log = new Logger('site');

/** The screen that the web site shows at an address. */
interface SiteScreen {
  tag: string;
  attributes?: Record<string, string>;
  settings?: object;
  /** The title of the page, if the name of its section isn't enough. */
  title?: string;
  /** The address that the screen works with, if the link had another one. */
  address?: string;
}

/** A page of the service's web site: a screen that isn't part of the app, below a bar with links to the other pages. */
class SitePage extends HTMLElement {
  /** Never aborted: the screen lasts as long as the page. */
  readonly life = new AbortController().signal;

  async connectedCallback(): Promise<void> {
    let isGuest = true;
    // Requested at once. A failure is shown below, once it is known who the user is.
    const screen = postJson<SiteScreen>('/api/site-screen', { pathname: location.pathname });
    screen.catch((error) => log.info(error, 'no screen'));
    try {
      const start = await requestStartData();
      isGuest = start.isGuest;
      setDateLocale(start.data.momentLocale);
      await loadCatalogue(start.data.lang);
      new Page(this, start);
      if (matchMedia('(any-hover: hover)').matches) void showTooltips(start);
      if (!isGuest) tellOfDelays(start.port, this.life);
      showWays(start);
      this._showScreen(await screen);
    } catch (error) {
      const isMissing = error instanceof HttpError && error.status === 404;
      if (!isMissing) log.error(error, 'no page');
      fill(this, isMissing ? await missing(isGuest) : unreachable());
      if (error instanceof HttpError && !error.status) restartWhenAnswered();
    }
    endLoading();
    loadIcons(); // earlier, their font would hold up the page
  }

  /** Opens the app, whose views aren't on this page. */
  pushRoute(): void {
    location.assign('/');
  }

  private _showScreen({ tag, attributes, settings, title, address }: SiteScreen): void {
    if (address) history.replaceState(null, '', address + location.hash);
    const section = document.querySelector('.ov-site-bar [aria-current]');
    nameView(title, section?.textContent);
    const { siteSection } = appFeatures.find(({ address }) => address === section?.getAttribute('href')) ?? {};
    const heading = siteSection?.lacksHeading && section && wayUp(section, Boolean(title));
    fill(this, html`${heading}${featureMarkup(tag, attributes, settings)}`);
    loadLater(tag);
  }
}

/**
 * Fills the bar with a link to each section of the site. Guests don't get sections that need an account, but can log
 * in.
 */
function showWays({ isGuest }: StartData): void {
  const [, current] = location.pathname.split('/');
  const way = (address: string, name: string) =>
    html`<a href="${address}"${address === `/${current}` && html` aria-current="page"`}>${name}</a>`;
  const bar = document.querySelector('.ov-site-bar > nav');
  const sections = appFeatures.filter(({ siteSection, needsAccount }) => siteSection && !(needsAccount && isGuest));
  const ways = html`${sections.map(({ address = '', title }) => way(address, translate(title)))}
    ${isGuest && way('/login-register', translate('Log in'))}`;
  if (bar) fill(bar, ways);
  bar?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' });
}

/** Lets a mouse find out what icons and figures mean and, unless the user is a guest, the ratings of users. */
async function showTooltips({ isGuest, port }: StartData): Promise<void> {
  try {
    const { TooltipManager } = await import('../ui/notices/tooltip.ts');
    const options = { enableForMobile: true, ignoresTouch: true };
    new TooltipManager(document.documentElement, '[data-tooltip]:not(.ov-mobile-tooltip)', options);
    if (!isGuest) (await import('./frame/username-tooltip.ts')).showUserTooltips(port);
  } catch (error) {
    log.info(error, 'no tooltips');
  }
}

/** The page's heading, which links to the section's first page. With `isBelow`, an arrow marks it as the way back. */
function wayUp(section: Element, isBelow: boolean): Markup {
  const arrow = isBelow && glyph('arrow_back_ios_new');
  return html`<h1 class="ov-site-heading"><a href="${section.getAttribute('href')}">${arrow}${section.textContent}</a></h1>`;
}

function missing(isGuest: boolean): Promise<Markup> {
  return import('./missing-page.ts').then(({ missingPage }) => missingPage(location.pathname, isGuest), unreachable);
}

function unreachable(): Markup {
  return html`<p class="ov-site-note" role="alert">${translate('This page could not be loaded.')}
    <a class="ov-text-button ov-text-button--raised" href="">${translate('Try again')}</a></p>`;
}

customElements.define('site-page', SitePage);

import './site-page.css';
import { setDateLocale } from '../foundation/i18n/date-locale.ts';
import { loadCatalogue } from '../foundation/i18n/load-catalogue.ts';
import { translate } from '../foundation/i18n/translate.ts';
import { Logger } from '../foundation/logger.ts';
import { fill, html, type Markup } from '../foundation/markup.ts';
import { HttpError, postJson } from '../foundation/net/http.ts';
import { loadLater } from '../ui/chunks.ts';
import { appFeatures } from './app-feature.ts';
import { connectAfterSleep } from './frame/after-sleep.ts';
import { Page } from './frame/page.ts';
import { missingPage } from './missing-page.ts';
import { requestStartData, type StartData } from './start/load-data.ts';
import { restartWhenAnswered } from './start/restart.ts';
import { feature } from './views/feature-markup.ts';

const log = new Logger('site');

/** The screen that the web site shows at an address. */
interface SiteScreen {
  tag: string;
  attributes?: Record<string, string>;
  settings?: object;
  /** What the page is about, where its section's name doesn't say it. */
  title?: string;
  /** Where the screen's own addresses begin, when the link led elsewhere. */
  address?: string;
}

/** A page of the service's web site: one screen that has no place in the app, below a bar with the ways to the others. */
class SitePage extends HTMLElement {
  async connectedCallback(): Promise<void> {
    let isGuest = true;
    connectAfterSleep(new AbortController().signal); // for as long as the page stands
    try {
      const start = await requestStartData();
      isGuest = start.isGuest;
      setDateLocale(start.data.momentLocale);
      await loadCatalogue(start.data.lang);
      new Page(this, start);
      showWays(start);
      await this._showScreen();
    } catch (error) {
      const isMissing = error instanceof HttpError && error.status === 404;
      if (!isMissing) log.error(error, 'no page');
      fill(this, isMissing ? missingPage(location.pathname, isGuest) : unreachable());
      if (error instanceof HttpError && !error.status) restartWhenAnswered();
    }
    document.body.classList.remove('ov-loading');
  }

  /** The app's own views are one step away. */
  pushRoute(): void {
    location.assign('/');
  }

  private async _showScreen(): Promise<void> {
    const screen = await postJson<SiteScreen>('/api/site-screen', { pathname: location.pathname });
    const { tag, attributes, settings, title, address } = screen;
    if (address) history.replaceState(null, '', address + location.hash);
    const section = document.querySelector('.ov-site-bar [aria-current]');
    document.title = [title, section?.textContent, 'Deriri'].filter(Boolean).join(' – ');
    const { siteSection } = appFeatures.find(({ address }) => address === section?.getAttribute('href')) ?? {};
    const heading = siteSection?.lacksHeading && section && wayUp(section, Boolean(title));
    fill(this, html`${heading}${feature(tag, attributes, settings)}`);
    loadLater(tag);
  }
}

/** Fills the bar with the way to each section of the site. A guest has no statistics, but may log in. */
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

/** The page's heading leads to the section's first page; from a page below that one it is the way back. */
function wayUp(section: Element, isBelow: boolean): Markup {
  const arrow = isBelow && html`<span class="material-icons" aria-hidden="true">arrow_back_ios_new</span>`;
  return html`<h1 class="ov-site-heading"><a href="${section.getAttribute('href')}">${arrow}${section.textContent}</a></h1>`;
}

function unreachable(): Markup {
  return html`<p class="ov-site-note" role="alert">${translate('This page could not be loaded.')}
    <a class="ov-text-button ov-text-button--raised" href="">${translate('Try again')}</a></p>`;
}

customElements.define('site-page', SitePage);

// Debian's WebKit and Firefox, for machines that can't have Playwright's builds. Each worker gets a browser of its own:
// in a shared one, only one page at a time would have the focus.
import { PlaywrightBrowserProvider, playwright } from '@vitest/browser-playwright';
import { firefox, type Page } from 'playwright';
import type { BrowserProviderOption } from 'vitest/node';
import { openWebKit } from './webkit.ts';

class DebianProvider extends PlaywrightBrowserProvider {
  override async openPage(sessionId: string, url: string): Promise<void> {
    const page = this.browserName === 'webkit' ? ((await openWebKit()) as unknown as Page) : await openFirefox();
    this.pages.set(sessionId, page);
    await page.goto(url, { timeout: 0 });
  }
}

const FIREFOX_SETTINGS = {
  'focusmanager.testmode': true, // has the focus without a window
  'browser.download.alwaysOpenPanel': false, // the list of downloads would take the focus from the page
  'full-screen-api.ignore-widgets': true,
  'ui.primaryPointerCapabilities': 6, // a mouse
  // As on a phone:
  'dom.w3c_touch_events.enabled': 1,
  'ui.useOverlayScrollbars': 1,
  'widget.gtk.overlay-scrollbars.enabled': true,
};

async function openFirefox(): Promise<Page> {
  const browser = await firefox.launch({
    channel: 'moz-firefox',
    executablePath: `${import.meta.dirname}/firefox.mjs`,
    firefoxUserPrefs: FIREFOX_SETTINGS,
  });
  const page = await browser.newPage({ viewport: { width: 1280, height: 1000 } });
  page.on('close', () => browser.close());
  page.frame = () => page.mainFrame().childFrames().at(-1) ?? null; // Playwright sometimes misses the name of the tests' frame.
  return page;
}

export const debian: BrowserProviderOption = {
  ...playwright(),
  providerFactory: (project) => new DebianProvider(project, {}),
};

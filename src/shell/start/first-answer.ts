import { loadCatalogue } from '../../foundation/i18n/load-catalogue.ts';
import { localeFromBrowserLanguage } from '../../foundation/i18n/locales.ts';
import { explained, LONG_WAIT_MS } from '../../ui/notices/long-wait.ts';
import { hideSplashScreen } from '../follow-phone.ts';
import { requestStartData, type StartData } from './load-data.ts';

/** Milliseconds that a notice waits for its texts. They are asked for that much earlier. */
const TEXTS_MS = 3000;

/** Asks the service for what the app needs to start. A phone in a tunnel may wait for long, and is told for what. */
export async function awaitStartData(): Promise<StartData> {
  const isLong = setTimeout(() => {
    hideSplashScreen();
    void loadPhonesTexts();
  }, LONG_WAIT_MS - TEXTS_MS);
  return explained(requestStartData()).finally(() => clearTimeout(isLong));
}

/**
 * Fetches the texts of the phone's language, for notices that come before the service has named the user's. They may be
 * on the same silent line: then the English ones must do.
 */
export function loadPhonesTexts(): Promise<unknown> {
  const tooLong = new Promise((done) => setTimeout(done, TEXTS_MS));
  return Promise.race([loadCatalogue(localeFromBrowserLanguage(navigator.language)), tooLong]);
}

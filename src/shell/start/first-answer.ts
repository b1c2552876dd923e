import { loadCatalogue } from '../../foundation/i18n/load-catalogue.ts';
import { localeFromBrowserLanguage } from '../../foundation/i18n/locales.ts';
import { LONG_WAIT_MS, withWaitNotice } from '../../ui/notices/long-wait.ts';
import { hideSplashScreen } from '../follow-phone.ts';
import { requestStartData, type StartData } from './load-data.ts';

/** How long a notice may wait for its texts. They are requested this long before the notice. */
const TEXTS_MS = 3000;

/**
 * Requests the start data. If that takes long, for instance in a tunnel, the user is told what the app is waiting for.
 */
export async function awaitStartData(): Promise<StartData> {
  const isLong = setTimeout(() => {
    hideSplashScreen();
    void loadPhonesTexts();
  }, LONG_WAIT_MS - TEXTS_MS);
  return withWaitNotice(requestStartData()).finally(() => clearTimeout(isLong));
}

/**
 * Loads the texts in the phone's language, for notices that are needed before the service has sent the user's language.
 * If they don't arrive in time, the notices are in English.
 */
export function loadPhonesTexts(): Promise<unknown> {
  const tooLong = new Promise((done) => setTimeout(done, TEXTS_MS));
  return Promise.race([loadCatalogue(localeFromBrowserLanguage(navigator.language)), tooLong]);
}

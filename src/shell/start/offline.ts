import { Capacitor } from '@capacitor/core';
import { localeFromBrowserLanguage } from '../../foundation/i18n/locales.ts';
import { Logger } from '../../foundation/logger.ts';

const log = new Logger('offline');

/**
 * Lets a browser open the app without a line, with the files of this version. A phone's shell has its own files, and
 * while the app is being developed nothing may stand between the page and its server.
 */
export function keepForOffline(): void {
  const script = document.querySelector<HTMLScriptElement>('script[type=module]');
  if (!import.meta.env.PROD || !script || Capacitor.isNativePlatform()) return;
  const wanted = new URLSearchParams({ version: new URL(script.src).pathname });
  const locale = localeFromBrowserLanguage(navigator.language);
  if (locale && locale !== 'en_US') wanted.set('texts', `/translations/${locale}.json`);
  navigator.serviceWorker?.register(`/offline.js?${wanted}`).catch((error) => log.info(error, 'not kept for offline'));
}

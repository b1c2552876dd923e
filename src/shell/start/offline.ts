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

/**
 * Asks once more for the page whose place the kept one has taken, as the service answers now. True when there is one:
 * what the service itself sends for another address than the first is never marked as the app's. Fails if that was in vain.
 */
export function leaveForWantedPage(shell: Element): boolean {
  const isFirst = ['/', '/index.html'].includes(window.location.pathname);
  if (isFirst || !shell.hasAttribute('isapp') || !navigator.serviceWorker?.controller) return false;
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (start?.type === 'reload') throw new Error('the page that was asked for is missing');
  window.location.reload();
  return true;
}

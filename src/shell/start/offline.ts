import { localeFromBrowserLanguage } from '../../foundation/i18n/locales.ts';
import { Logger } from '../../foundation/logger.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';

const log = new Logger('offline');

/**
 * Lets a browser open the app while it is offline, with the files of this version. Does nothing on a phone, whose app
 * has its own files, nor during development, when the page must always come from its server.
 */
export function keepForOffline(): void {
  const script = document.querySelector<HTMLScriptElement>('script[type=module]');
  if (!import.meta.env.PROD || !script || DeviceInfo.isInNativeShell()) return;
  const wanted = new URLSearchParams({ version: new URL(script.src).pathname });
  const locale = localeFromBrowserLanguage(navigator.language);
  if (locale && locale !== 'en_US') wanted.set('texts', `/translations/${locale}.json`);
  navigator.serviceWorker?.register(`/offline.js?${wanted}`).catch((error) => log.info(error, 'not kept for offline'));
}

/**
 * Reloads the page if the browser has shown the stored start page in its place. Call it when the service answers again.
 * Returns whether the page is reloaded. The stored page is recognised by `isapp` at an address other than its own.
 * Throws if the page has already been reloaded in vain.
 */
export function leaveForWantedPage(shell: Element): boolean {
  const isFirst = ['/', '/index.html'].includes(window.location.pathname);
  if (isFirst || !shell.hasAttribute('isapp') || !navigator.serviceWorker?.controller) return false;
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (start?.type === 'reload') throw new Error('the page that was asked for is missing');
  window.location.reload();
  return true;
}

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

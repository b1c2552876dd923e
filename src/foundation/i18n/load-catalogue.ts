import { Logger } from '../logger.ts';
import { isSupportedLocale } from './locales.ts';
import { currentLocale, setLocaleData } from './translate.ts';

const log = new Logger('i18n');

/**
 * Fetches the texts of a locale and installs them. Never fails: without a known locale, or without a catalogue that
 * can be used, the texts stay as they are.
 */
export async function loadCatalogue(locale: string | null | undefined): Promise<void> {
  // The locale comes from outside and becomes the address of a script.
  if (!isSupportedLocale(locale) || locale === currentLocale()) return;
  try {
    await runScript(`/translations/${locale}.json`);
    if (!globalThis.ovJsonLocaleData) throw new Error('the file holds no catalogue');
    setLocaleData(globalThis.ovJsonLocaleData);
    // The screen reader's voice, capitals and the shapes of Chinese characters follow the page's language.
    document.documentElement.lang = currentLocale().replace('_', '-');
  } catch (error) {
    log.warn(error, `no texts for ${locale}`);
  }
}

function runScript(src: string): Promise<unknown> {
  return new Promise((onload, onerror) => {
    document.head.append(Object.assign(document.createElement('script'), { src, onload, onerror }));
  });
}

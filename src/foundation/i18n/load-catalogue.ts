import { Logger } from '../logger.ts';
import { ENGLISH, type LocaleData } from './catalogue.ts';
import { isSupportedLocale } from './locales.ts';
import { addLocaleData, currentLocale, setLocaleData } from './translate.ts';

const log = new Logger('i18n');

/** The locale that was requested last. Texts of an earlier request that arrive after it are dropped. */
let wanted: string | undefined;

/**
 * Fetches the texts of a locale and installs them. Never rejects: if the locale is unknown or its catalogue can't be
 * used, the texts stay as they are.
 */
export async function loadCatalogue(locale: string | null | undefined): Promise<void> {
  // The locale comes from outside, and the address of a script is made of it.
  if (!isSupportedLocale(locale)) return;
  wanted = locale;
  if (locale === currentLocale()) return;
  try {
    // Without this file, the whole app would stay in English until a reload. So a lost one is requested once more.
    const fetchTexts = () => fetchCatalogue(locale);
    const texts = locale === 'en_US' ? ENGLISH : await fetchTexts().catch(fetchTexts);
    if (locale !== wanted) return;
    setLocaleData(texts);
    // The screen reader's voice, capitals and the shapes of Chinese characters follow the page's language.
    document.documentElement.lang = currentLocale().replace('_', '-');
  } catch (error) {
    log.warn(error, `no texts for ${locale}`);
  }
}

/**
 * Fetches the texts of parts of the app, such as "motifs", in the current language. Await it before loading the code of
 * that part. Rejects if a file can't be loaded.
 */
export async function loadTextsOf(...parts: string[]): Promise<void> {
  const locale = currentLocale();
  if (locale === 'en_US') return;
  for (const texts of await Promise.all(parts.map((part) => fetchCatalogue(`${locale}.${part}`)))) addLocaleData(texts);
}

async function fetchCatalogue(name: string): Promise<LocaleData> {
  const texts = await new Promise<LocaleData | undefined>((resolve, onerror) => {
    const src = `/translations/${name}.json`;
    const onload = () => {
      resolve(globalThis.ovJsonLocaleData);
      // Several files may be on their way. Another one may hold something else, such as a network's login page.
      globalThis.ovJsonLocaleData = undefined;
    };
    document.head.append(Object.assign(document.createElement('script'), { src, onload, onerror }));
  });
  if (!texts) throw new Error('the file holds no catalogue');
  return texts;
}

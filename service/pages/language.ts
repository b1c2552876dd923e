import { readdirSync, readFileSync } from 'node:fs';
import { Catalogue, ENGLISH } from '../../src/foundation/i18n/catalogue.ts';
import { isSupportedLocale, localeFromBrowserLanguage } from '../../src/foundation/i18n/locales.ts';
import type { HttpCall } from '../net/http.ts';

/** Looks up the app's texts in one language. */
export type Translate = (text: string | undefined) => string;

const FOLDER = new URL('../../public/translations/', import.meta.url);
const catalogues = new Map<string, Catalogue>();

/** The language of a page outside the app: the mail's that led there, otherwise the user's, then the browser's. */
export function localeOf({ query, session, languages = '' }: HttpCall): string {
  const ofMail = query.get('lang');
  return (isSupportedLocale(ofMail) && ofMail) || session?.lang || localeFromBrowserLanguage(languages) || 'en_US';
}

/** Translates what the service itself writes to people: mails and plain pages. An unknown locale gives English. */
export function translator(locale: string): Translate {
  const texts = catalogues.get(locale) ?? readCatalogue(locale);
  catalogues.set(locale, texts);
  return (text = '') => texts.find(text);
}

function readCatalogue(locale: string): Catalogue {
  const texts = new Catalogue(ENGLISH);
  for (const name of readdirSync(FOLDER).filter((file) => file.split('.')[0] === locale)) {
    const script = readFileSync(new URL(name, FOLDER), 'utf8');
    texts.add(JSON.parse(script.slice(script.indexOf('{'))));
  }
  return texts;
}

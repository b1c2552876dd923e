import { english } from './english.ts';
import { translate } from './translate.ts';

const LANGUAGES = new Map<string, string>([
  ['en', english('English')],
  ['pt', english('Portuguese')],
  ['es', english('Spanish')],
  ['fr', english('French')],
  ['ru', english('Russian')],
  ['pl', english('Polish')],
  ['de', english('German')],
  ['it', english('Italian')],
  ['tr', english('Turkish')],
  ['nl', english('Dutch')],
  ['sv', english('Swedish')],
  ['el', english('Greek')],
  ['zh', english('Chinese')],
  ['hu', english('Hungarian')],
  ['no', english('Norwegian')],
  ['ja', english('Japanese')],
  ['fa', english('Persian')],
]);

/** The name of a locale's language in the current one; "?" for a language without a name here. */
export function languageDisplayName(locale?: string): string {
  const name = LANGUAGES.get(locale?.split('_')[0] || 'en');
  return name ? translate(name) : '?';
}

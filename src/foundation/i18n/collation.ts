import { dateLocale } from './date-locale.ts';

let collator: Intl.Collator | undefined;
let collatorLocale: string | undefined;

/** Compares texts by the alphabet of the user's language, "set 2" before "Set 10". Negative when `a` comes first. */
export function compareTexts(a: string, b: string): number {
  if (!collator || collatorLocale !== dateLocale()) {
    collatorLocale = dateLocale();
    collator = new Intl.Collator(collatorLocale, { sensitivity: 'accent', numeric: true });
  }
  return collator.compare(a, b);
}

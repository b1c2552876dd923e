import { dateLocale } from './date-locale.ts';

let collator: Intl.Collator | undefined;
let collatorLocale: string | undefined;

/** The alphabetical order of the user's language, without regard to case. Negative when `a` comes first. */
export function compareTexts(a: string, b: string): number {
  if (!collator || collatorLocale !== dateLocale()) {
    collatorLocale = dateLocale();
    collator = new Intl.Collator(collatorLocale, { sensitivity: 'accent' });
  }
  return collator.compare(a, b);
}

const ENGLISH = 'en';

let current = ENGLISH;

/** Chooses the language of weekdays and times of day, by a name such as "de" or "pt-br". An unknown one gives English. */
export function setDateLocale(name: string | undefined): void {
  // `Intl` fails on a name of another form.
  const known = name && /^[a-z]{2,3}(-[a-z]{2})?$/i.test(name) ? Intl.DateTimeFormat.supportedLocalesOf(name) : [];
  current = known[0] ?? ENGLISH;
}

/** The locale to give to `Intl` for a date in the user's language. */
export function dateLocale(): string {
  return current;
}

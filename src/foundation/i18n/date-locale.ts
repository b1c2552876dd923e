const ENGLISH = 'en';

interface Week {
  /** From 1, Monday, to 7. */
  firstDay?: number;
}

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

/** The day with which the user's weeks begin: 0 for Sunday, 1 for Monday. */
export function firstWeekday(): number {
  // Older web views have the week's facts as a property, newer ones as a method.
  const locale: Intl.Locale & { weekInfo?: Week; getWeekInfo?(): Week } = new Intl.Locale(current);
  const { firstDay = 1 } = locale.getWeekInfo?.() ?? locale.weekInfo ?? {};
  return firstDay % 7;
}

const ENGLISH = 'en';

interface Week {
  /** From 1 for Monday to 7 for Sunday. */
  firstDay?: number;
}

let current = ENGLISH;

/** Sets the locale for dates, numbers and sorting, such as "de" or "pt-br". An unknown name gives English. */
export function setDateLocale(name: string | undefined): void {
  // `Intl` throws on a malformed name.
  const known = name && /^[a-z]{2,3}(-[a-z]{2})?$/i.test(name) ? Intl.DateTimeFormat.supportedLocalesOf(name) : [];
  current = known[0] ?? ENGLISH;
}

/** The locale to give to `Intl` for a date in the user's language. */
export function dateLocale(): string {
  return current;
}

/** The day with which the user's weeks begin: 0 for Sunday, 1 for Monday. */
export function firstWeekday(): number {
  // Older web views offer the week's data as a property, newer ones through a method.
  const locale: Intl.Locale & { weekInfo?: Week; getWeekInfo?(): Week } = new Intl.Locale(current);
  const { firstDay = 1 } = locale.getWeekInfo?.() ?? locale.weekInfo ?? {};
  return firstDay % 7;
}

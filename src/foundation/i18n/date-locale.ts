const ENGLISH = 'en';

interface Week {
  /** From 1 for Monday to 7 for Sunday. */
  firstDay?: number;
}

let wanted: string | undefined;
/** Undefined until it is needed: asking the browser for it takes longer than anything else in a start of the app. */
let current: string | undefined;

/** Sets the locale for dates, numbers and sorting, such as "de" or "pt-br". An unknown name gives English. */
export function setDateLocale(name: string | undefined): void {
  wanted = name;
  current = undefined;
}

/** The locale to give to `Intl` for a date in the user's language. */
export function dateLocale(): string {
  current ??= findLocale(wanted) ?? ENGLISH;
  return current;
}

function findLocale(name = ''): string | undefined {
  // `Intl` throws on a malformed name.
  return /^[a-z]{2,3}(-[a-z]{2})?$/i.test(name) ? Intl.DateTimeFormat.supportedLocalesOf(name)[0] : undefined;
}

/** The day with which the user's weeks begin: 0 for Sunday, 1 for Monday. */
export function firstWeekday(): number {
  // Older web views offer the week's data as a property, newer ones through a method.
  const locale: Intl.Locale & { weekInfo?: Week; getWeekInfo?(): Week } = new Intl.Locale(dateLocale());
  const { firstDay = 1 } = locale.getWeekInfo?.() ?? locale.weekInfo ?? {};
  return firstDay % 7;
}

import { translate } from '../../foundation/i18n/translate.ts';
import { serviceDate } from '../../foundation/time/service-time.ts';
import { DAY } from '../../foundation/time/units.ts';
import { endOfMonth, firstOfMonth } from '../../foundation/util/dates.ts';

/** A period in local time. "All time" has no ends. */
type Period = { from: Date; to: Date } | { from: null; to: null };

/** The names of the periods with their texts, in the order of the select. */
export function periodTexts(): Map<string, string> {
  return new Map([
    ['allTime', translate('All time')],
    ['lastSeven', translate('Last 7 days')],
    ['lastThirty', translate('Last 30 days')],
    ['lastNinety', translate('Last 90 days')],
    ['thisMonth', translate('This month')],
    ['lastMonth', translate('Last month')],
    ['thisYear', translate('This year')],
    ['lastYear', translate('Last year')],
    ['customRange', translate('Custom range')],
  ]);
}

/** The period that a name means today; null for "customRange" and for an unknown name. */
export function periodNamed(name: string): Period | null {
  const now = serviceDate();
  const [year, month] = [now.getFullYear(), now.getMonth()];
  const lastDays = (days: number) => ({ from: new Date(now.getTime() - days * DAY), to: now });
  switch (name) {
    case 'allTime':
      return { from: null, to: null };
    case 'lastSeven':
      return lastDays(7);
    case 'lastThirty':
      return lastDays(30);
    case 'lastNinety':
      return lastDays(90);
    case 'thisMonth':
      return { from: firstOfMonth(now), to: now };
    case 'lastMonth':
      return { from: new Date(year, month - 1), to: endOfMonth(new Date(year, month - 1)) };
    case 'thisYear':
      return { from: new Date(year, 0), to: now };
    case 'lastYear':
      return { from: new Date(year - 1, 0), to: endOfMonth(new Date(year - 1, 11)) };
    default:
      return null;
  }
}

import './date-picker.css';
import { Calendar, type Options } from 'vanilla-calendar-pro';
import { dateLocale, firstWeekday } from '../../foundation/i18n/date-locale.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { serviceDate } from '../../foundation/time/service-time.ts';
import { formatDateYmd, parseDateTime } from '../../foundation/util/dates.ts';
import type { DialogElement } from '../notices/dialog.ts';

interface DateQuestion {
  /** The calendar closes when this element is hidden or leaves the page. */
  owner: HTMLElement;
  /** The dates selected at first. Texts that aren't dates are ignored. */
  dates: string[];
  isSingle: boolean;
  /** Called when the calendar has closed, before `picked`. */
  closed(): void;
  /** Called with the date, or with the first and the last date of the range. */
  picked(dates: string[]): void;
}

/** Shows a calendar until the user picks or cancels, or `life` ends. Dates are written YYYY-MM-DD. */
export function pickDates({ owner, dates, isSingle, closed, picked }: DateQuestion, life: AbortSignal): void {
  if (life.aborted) return;
  const close = () => dialog.close();
  const sight = new ResizeObserver(() => owner.offsetWidth || close());
  // Found by its tag to avoid a circle of imports: dialogs import forms, and forms import the date range.
  const dialog = (customElements.get('ov-dialog') as typeof DialogElement).create({
    title: translate('Calendar'),
    content: html`<div></div>`,
    buttons: [{ label: translate('Cancel'), raised: true, action: close }],
    dialogClass: 'ov-date-picker',
    onlyOne: true,
    closeCallback: () => {
      sight.disconnect();
      life.removeEventListener('abort', close);
      closed();
    },
  });
  const calendar = new Calendar(dialog.querySelector('.ov-dialog-body > div') as HTMLElement, {
    ...startingAt(dates, isSingle),
    ...inUsersLanguage(),
    onClickDate: ({ context: { selectedDates } }, { target }) => {
      if (!isSingle && selectedDates.length < 2) return (target as Element).setAttribute('aria-pressed', 'true');
      close();
      picked(isSingle ? selectedDates : endsOf(selectedDates));
    },
  });
  life.addEventListener('abort', close);
  sight.observe(owner);
  calendar.init(); // it listens only to its own elements, and so ends with the dialog
}

function endsOf(dates: string[]): string[] {
  const sorted = [...dates].sort();
  return [...sorted.slice(0, 1), ...sorted.slice(-1)];
}

function startingAt(texts: string[], isSingle: boolean): Options {
  const today = formatDateYmd(serviceDate());
  const dates = texts.filter((text) => /^\d{4}-\d\d-\d\d$/.test(text) && text <= today);
  const shown = parseDateTime(dates.at(-1) ?? today);
  return {
    dateToday: parseDateTime(today),
    dateMax: today as Options['dateMax'],
    selectionDatesMode: isSingle ? 'single' : 'multiple-ranged',
    selectedDates: dates,
    selectedMonth: shown.getMonth() as Options['selectedMonth'],
    selectedYear: shown.getFullYear(),
    enableDateToggle: false, // a second tap on a day makes a range of that one day
    displayDatesOutside: false,
    selectedTheme: 'none',
  };
}

function inUsersLanguage(): Options {
  return {
    locale: dateLocale(),
    firstWeekday: firstWeekday() as Options['firstWeekday'],
    labels: {
      application: translate('Calendar'),
      navigation: translate('Calendar navigation'),
      month: translate('Month:'),
      months: translate('Months'),
      year: translate('Year:'),
      years: translate('Years'),
      week: translate('Days of the week'),
      dates: translate('Days of the month'),
      arrowNext: { month: translate('Next month'), year: translate('Later years') },
      arrowPrev: { month: translate('Previous month'), year: translate('Earlier years') },
    },
  };
}

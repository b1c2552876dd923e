import './date-picker.css';
import { Calendar, type Options } from 'vanilla-calendar-pro';
import { dateLocale } from '../../foundation/i18n/date-locale.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { fill, html } from '../../foundation/markup.ts';
import { formatDateYmd, parseDateTime } from '../../foundation/util/dates.ts';

/**
 * Shows a calendar in `root` and gives the picked date, or the first and the last one, written YYYY-MM-DD. Nothing when
 * the user cancels or `life` ends. It starts at those of `dates` that are dates.
 */
export function pickDates(
  root: Element,
  dates: string[],
  isSingle: boolean,
  life: AbortSignal,
): Promise<string[] | undefined> {
  if (life.aborted) return Promise.resolve(undefined);
  const dialog = root.appendChild(document.createElement('dialog'));
  dialog.className = 'ov-date-picker';
  dialog.setAttribute('aria-label', translate('Calendar'));
  fill(
    dialog,
    html`<div><div></div><button type="button" class="mdc-button mdc-button--raised">${translate('Cancel')}</button></div>`,
  );
  const cancel = dialog.querySelector('button');

  return new Promise((resolve) => {
    const open = new AbortController();
    const { signal } = open;
    const close = (picked?: string[]) => {
      open.abort();
      sight.disconnect();
      dialog.close();
      dialog.remove();
      queueMicrotask(() => calendar.destroy()); // it may be in the middle of a click
      resolve(picked);
    };
    const calendar = new Calendar(dialog.querySelector('div > div') as HTMLElement, {
      ...startingAt(dates, isSingle),
      onClickDate: ({ context: { selectedDates } }) => {
        if (isSingle || selectedDates.length > 1) close(isSingle ? selectedDates : endsOf(selectedDates));
      },
    });
    // Hidden or removed with its root, a modal dialog would leave the page dead.
    const sight = new ResizeObserver(() => dialog.offsetWidth || close());
    sight.observe(dialog);
    dialog.addEventListener('click', ({ target }) => (target === dialog || target === cancel) && close());
    dialog.addEventListener('close', () => close(), { signal });
    // Escape and the arrows are the calendar's, not those of a dialog or a board behind it.
    dialog.addEventListener('keydown', (event) => event.stopPropagation());
    addEventListener('popstate', () => close(), { signal });
    life.addEventListener('abort', () => close(), { signal });
    calendar.init();
    dialog.showModal();
  });
}

function endsOf(dates: string[]): string[] {
  const sorted = dates.toSorted();
  return [...sorted.slice(0, 1), ...sorted.slice(-1)];
}

function startingAt(texts: string[], isSingle: boolean): Options {
  const today = formatDateYmd();
  const dates = texts.filter((text) => /^\d{4}-\d\d-\d\d$/.test(text) && text <= today);
  const shown = parseDateTime(dates.at(-1) ?? today);
  return {
    locale: dateLocale(),
    dateMax: 'today',
    selectionDatesMode: isSingle ? 'single' : 'multiple-ranged',
    selectedDates: dates,
    selectedMonth: shown.getMonth() as Options['selectedMonth'],
    selectedYear: shown.getFullYear(),
    enableDateToggle: false, // a second tap on a day makes a range of that one day
    displayDatesOutside: false,
    selectedTheme: 'none',
    labels: {
      application: translate('Calendar'),
      arrowNext: { month: translate('Next month'), year: translate('Later years') },
      arrowPrev: { month: translate('Previous month'), year: translate('Earlier years') },
    },
  };
}

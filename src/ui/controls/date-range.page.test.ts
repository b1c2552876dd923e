/*
 * Checks the date range inside a form, from its first value through the select and the calendar to
 * what the form reads. `open` builds the form and returns `state`, which gives the form's value,
 * the shown text and the last period. Today is 15 March 2024 by the service's time while the
 * device says 2023, so a period counted from the device's clock would come out wrong. The
 * calendar's code is loaded on demand, which is why the tests poll for it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setDateLocale } from '../../foundation/i18n/date-locale.ts';
import { setServiceTime } from '../../foundation/time/service-time.ts';
import { choose, openForm, part } from '../form/test-form.ts';
import { DialogElement } from '../notices/dialog.ts';
import { DateRange } from './date-range.ts';

beforeEach(() => {
  // Faking `Date` alone leaves the real timers running, which polling needs.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2023, 0, 1) }); // the phone's clock is wrong
  setServiceTime(Number(new Date(2024, 2, 15, 12)));
});
afterEach(() => {
  vi.useRealTimers();
  // The real clock has to be back before this line, because `Date.now()` is read here.
  setServiceTime(Date.now());
  setDateLocale(undefined);
});

function open(conf: object = {}) {
  // `conf` comes last, so that a case can override the defaults.
  const form = openForm({ children: [{ type: 'DateRange', name: 'played', fireChangeEvents: true, ...conf }] });
  const changes: unknown[] = [];
  form.on('inputChange', ({ value }) => void changes.push(value));
  const range = part<DateRange>('date-range');
  const state = () => [
    form.getFormJSON().played,
    part('.ov-date-range-presentation').textContent,
    range.getLastPeriodType(),
  ];
  return { form, range, changes, state };
}

/**
 * A closed dialog may still be in the page while it fades, so it is passed over. The result is
 * null when no calendar is open.
 */
const calendar = () =>
  [...document.querySelectorAll<DialogElement>('.ov-date-picker')].find(({ closed }) => !closed) ?? null;
const day = (date: string) => part(`[data-vc-date="${date}"] button`);

async function openCalendar(): Promise<void> {
  await userEvent.click(part('.ov-date-range-output'));
  await expect.poll(calendar).not.toBeNull();
}

// A custom range needs two dates joined by "#"; a lone date leaves the value empty, and the form
// omits it. A single date falls back on today. A disabled control shows its text but gives the
// form nothing.
test.each([
  [{}, 'allTime', 'All time', 'allTime'],
  [
    { periodType: 'customRange', timePeriod: '2023-01-05#2023-02-01' },
    '2023-01-05#2023-02-01',
    '2023-01-05 to 2023-02-01',
    'customRange',
  ],
  [{ periodType: 'customRange', timePeriod: '2023-01-05' }, undefined, 'Custom range', 'customRange'],
  [{ isSingle: true, timePeriod: '2023-01-05' }, '2023-01-05', '2023-01-05', 'allTime'],
  [{ isSingle: true }, '2024-03-15', '2024-03-15', 'allTime'],
  [{ disabled: true }, undefined, 'All time', 'allTime'],
])('made with %j, it holds %s', (conf, ...state) => {
  expect(open(conf).state()).toEqual(state);
});

// Days are taken off today's date: 15 March less 7 is 8 March, and less 30 is 14 February, as 2024
// is a leap year. Periods that are still running end today.
test.each([
  ['lastSeven', '2024-03-08#2024-03-15'],
  ['lastThirty', '2024-02-14#2024-03-15'],
  ['lastNinety', '2023-12-16#2024-03-15'],
  ['thisMonth', '2024-03-01#2024-03-15'],
  ['lastMonth', '2024-02-01#2024-02-29'],
  ['thisYear', '2024-01-01#2024-03-15'],
  ['lastYear', '2023-01-01#2023-12-31'],
])('%s is %s', (period, value) => {
  const { changes, state } = open();
  choose('date-range', period);
  expect([changes, state()]).toEqual([[value], [value, value.replace('#', ' to '), period]]);
});

test('a period that is over ends with its last millisecond, and some names have no dates', () => {
  expect(DateRange.getRangeNameFromTo('lastYear')?.to).toEqual(new Date(2023, 11, 31, 23, 59, 59, 999));
  // Plain objects inherit a "constructor", which must not pass for a period. Handing the functions
  // to `map` also requires them to work without the class as `this`.
  expect(['allTime', 'customRange', 'constructor'].map(DateRange.getRangeNameFromTo)).toEqual([
    { from: null, to: null },
    null,
    null,
  ]);
  expect(['lastSeven', 'constructor'].map(DateRange.getRangeNamePresentationString)).toEqual(['Last 7 days', '']);
});

// The days may be tapped in either order, as the ends are sorted: the 12th and then the 4th give
// the 4th to the 12th. Two taps on one day make a range of that day.
test.each([
  [{ periodType: 'lastSeven' }, ['2024-03-12', '2024-03-04'], '2024-03-04#2024-03-12'],
  [{}, ['2024-03-15', '2024-03-15'], '2024-03-15#2024-03-15'],
  [{ isSingle: true }, ['2024-03-15'], '2024-03-15'],
])('made with %j, taps on %j in the calendar give %s', async (conf, taps, value) => {
  const { form, range, changes } = open(conf);
  await openCalendar();
  // This is tomorrow by the service's time, so it can't be picked.
  expect(part('[data-vc-date="2024-03-16"]').hasAttribute('data-vc-date-disabled')).toBe(true);
  for (const date of taps) await userEvent.click(day(date));
  expect([changes, range.getLastPeriodType(), calendar()]).toEqual([[value], 'customRange', null]);
  // The select is a control of the form too, under a name made from that of the range.
  expect(form.getFormJSON()).toEqual({ played: value, date_range_selector_played: 'customRange' });
});

test('a screen reader hears that the first day of a range is taken', async () => {
  open();
  await openCalendar();
  await userEvent.click(day('2024-03-12'));
  expect(day('2024-03-12').ariaPressed).toBe('true');
});

test.each([
  ['en', 'Sun'],
  ['de', 'Mo'],
])('in "%s" the week starts with %s', async (language, first) => {
  // The calendar reads the language when it is built, so this has to come first.
  setDateLocale(language);
  open();
  await openCalendar();
  expect(part('[data-vc-week-day]').textContent).toBe(first);
});

test.each<[string, (range: DateRange) => unknown]>([
  ['"Cancel"', () => page.getByText('Cancel').click()],
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['closing all dialogs', () => DialogElement.closeAllOpen()],
  ['removing the control', (range) => range.remove()],
  ['hiding the control', (range) => range.classList.add('ov-hidden')],
  ['destroying it', (range) => range.destroy()],
])('%s closes the calendar of a custom range and keeps the value', async (_, leave) => {
  const { range, changes, state } = open();
  const place = range.parentElement;
  choose('date-range', 'customRange');
  await expect.poll(calendar).not.toBeNull();
  // One end of the range is now taken, and leaving must drop it.
  await userEvent.click(day('2024-03-04'));
  await leave(range);
  await expect.poll(calendar).toBeNull();
  // One of the cases has taken the control off the page, where `state` looks for its parts.
  place?.append(range);
  expect([changes, state()]).toEqual([[], ['allTime', 'All time', 'allTime']]);
});

test('a custom range can be chosen again after "Cancel"', async () => {
  open();
  // The second round works because closing puts the old period back into the select. Choosing an
  // entry that is already shown would be no change.
  for (let times = 0; times < 2; times++) {
    choose('date-range', 'customRange');
    await expect.poll(calendar).not.toBeNull();
    await page.getByText('Cancel').last().click(); // the first dialog may still be fading
    await expect.poll(calendar).toBeNull();
  }
});

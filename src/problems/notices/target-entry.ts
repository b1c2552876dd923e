import '../../ui/controls/icon.ts';
import { dateLocale } from '../../foundation/i18n/date-locale.ts';
import { english } from '../../foundation/i18n/english.ts';
import { colon, translate, translateSub } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { serviceDate } from '../../foundation/time/service-time.ts';
import { DAY } from '../../foundation/time/units.ts';

/** How far a training target has come, as the service reports it. */
export interface TargetProgress {
  targetId: number;
  targetDescription: string;
  currentValue: number;
  targetValue: number;
  /** The value at which the user began. */
  minimumValue: number;
  /** When the target finished, or will finish. */
  completedDue?: number | string;
  /** The target starts again at the end of its period. */
  repeats: boolean;
  trainingType: string;
  /** Whether the service was asked for this report. Then it may hold nothing new. */
  requestStatusOnly: boolean;
}

/** What an entry says besides the figures. */
export interface TargetState {
  /** The class of the heading. */
  className?: string;
  isOver?: boolean;
}

/** A target with its progress, for a notice or for the list. */
export function targetEntry(progress: TargetProgress, { className, isOver }: TargetState): Markup {
  const { targetId, targetDescription, currentValue, targetValue, repeats } = progress;
  return html`<div id="ov-target-progress-${targetId}" class="ov-training-target-progress-notifier-progress-sub-panel">
    <div class="ov-progress-heading ${className}">${targetDescription}${colon()}<progress aria-hidden="true" class="ov-target-progress-bar" max="100" value="${percentage(progress)}"></progress> ${currentValue}/${targetValue} ${dueText(progress, isOver)}${repeats && repeatIcon()}</div>
  </div>`;
}

function percentage({ currentValue, targetValue, minimumValue }: TargetProgress): number {
  const way = targetValue - minimumValue;
  return way === 0 ? 0 : (currentValue / way) * 100;
}

function dueText({ completedDue }: TargetProgress, isOver = false): string | undefined {
  if (!completedDue) return undefined;
  const date = { FINISHED_DATE: calendarText(new Date(completedDue)) };
  return translateSub(isOver ? 'Finished {FINISHED_DATE}' : 'Finishes {FINISHED_DATE}', date);
}

function repeatIcon(): Markup {
  const label = translate('Target will repeat at end of period');
  return html` <ov-icon name="repeat" role="img" title="${label}" aria-label="${label}"></ov-icon>`;
}

const AROUND_TODAY: Record<number, string> = english({
  [-1]: 'Yesterday at {TIME}',
  0: 'Today at {TIME}',
  1: 'Tomorrow at {TIME}',
});

/** "Tomorrow at 3:05 PM", "last Monday at 3:05 PM". A day more than six days away is "2026-3-5". */
export function calendarText(date: Date, now = serviceDate()): string {
  const days = Math.round((midnight(date) - midnight(now)) / DAY);
  if (Math.abs(days) > 6) return [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-');
  const text = AROUND_TODAY[days] ?? english(days < 0 ? 'last {DAY_OF_WEEK} at {TIME}' : '{DAY_OF_WEEK} at {TIME}');
  return translateSub(text, {
    TIME: date.toLocaleTimeString(dateLocale(), { timeStyle: 'short' }),
    DAY_OF_WEEK: date.toLocaleDateString(dateLocale(), { weekday: 'long' }),
  });
}

const midnight = (date: Date) => new Date(date).setHours(0, 0, 0, 0);

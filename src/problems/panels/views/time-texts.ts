import { clockFace } from '../../../foundation/time/clock-face.ts';
import { SECOND } from '../../../foundation/time/units.ts';
import { formatDateTimeShort } from '../../../foundation/util/dates.ts';

/** "2024-1-5 09:07", in local time. */
export function dateAndTime(date: Date): string {
  return formatDateTimeShort(date).replace(/ (?=\d:)/, ' 0');
}

/** "02:05", or "1:02:05". */
export function solvingTime(seconds: number): string {
  return clockFace(seconds * SECOND, { fraction: false, seconds: true }).replace(/^0(?=\d:\d\d:)/, '');
}

import { translate } from '../../../foundation/i18n/translate.ts';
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

/** The date of a PGN as far as it is known: "1999-03". It may hold any text that the game's author wrote: escape it. */
export function formatGameDate(date: string | undefined): string {
  const parts = date?.split('.') ?? [];
  const unknown = parts.findIndex((part) => /^\?+$/.test(part));
  if (parts.length !== 3 || unknown === 0) return translate('?');
  return parts.slice(0, unknown < 0 ? undefined : unknown).join('-');
}

import { translate } from '../../foundation/i18n/translate.ts';

/** A PGN's date for reading: "1999.01.20" gives "1999-01-20", "1999.??.??" gives "1999". */
export function formatGameDate(date: string | undefined): string {
  const parts = date?.split('.') ?? [];
  if (parts.length !== 3 || parts[0] === '????') return translate('?');
  const unknown = parts.indexOf('??');
  return parts.slice(0, unknown < 0 ? 3 : unknown).join('-');
}

import { english } from '../../foundation/i18n/english.ts';
import { translate } from '../../foundation/i18n/translate.ts';

/** How moves read: in letters and signs, or in one of two spoken alphabets for screen readers. */
export type NotationStyle = 'standard' | 'fide' | 'nato';

/** The spoken names of the files a to h. */
export const notationStyleColumnNames: Readonly<Record<string, readonly string[]>> = english({
  fide: ['anna', 'bella', 'cesar', 'david', 'eva', 'felix', 'gustav', 'hector'],
  nato: ['alpha', 'bravo', 'charlie', 'delta', 'echo', 'foxtrot', 'golf', 'hotel'],
});

/** A file's letter, or its translated spoken name with a blank on each side. */
export function columnToChar(column: number, style: NotationStyle = 'standard'): string {
  const names = notationStyleColumnNames[style];
  return names ? ` ${translate(names[column] ?? '?')} ` : String.fromCharCode(97 + column);
}

/**
 * Normalizes names for storage, and addresses for comparison: to lower case, without blanks at the ends, and with plain
 * letters in place of full-width and mathematical ones. Some keyboards write those, and they would allow a second
 * "anna". A Turkish "İ" also loses the dot that would remain beside its "i".
 */
export function plainForm(text: unknown): string {
  return typeof text === 'string' ? text.normalize('NFKC').trim().toLowerCase().replaceAll('i\u0307', 'i') : '';
}

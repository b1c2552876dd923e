/** Turns a value from outside into a whole number from 0 to `most`. */
export function wholeNumber(value: unknown, most: number): number {
  return Math.max(Math.min(Math.trunc(Number(value)) || 0, most), 0);
}

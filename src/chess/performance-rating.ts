/** The rating that results are worth. `surplus` is the number of wins minus that of losses. */
export function performanceRating(opponents: number, surplus: number, games = 1): number {
  return opponents + (400 * surplus) / games;
}

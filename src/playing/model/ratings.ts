/** The speeds of play, as filters and ratings name them. */
export const SPEEDS = ['bullet', 'blitz', 'rapid', 'long', 'correspondence'] as const;

/** The lowest and the highest rating. */
export const RATINGS = { min: 0, max: 3500 };

/** A rating to sort by. Unknown ratings become undefined, because NaN would count as equal to all others. */
export function knownRating(rating: number | undefined): number | undefined {
  return Number.isNaN(rating) ? undefined : rating;
}

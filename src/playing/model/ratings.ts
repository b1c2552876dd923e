/** The speeds of play, as filters and ratings name them. */
export const SPEEDS = ['bullet', 'blitz', 'rapid', 'long', 'correspondence'] as const;

/** The ends of the scale of ratings. */
export const RATINGS = { min: 0, max: 3500 };

/** A rating to sort by. Some players have none; "not a number" would be equal to all others. */
export function knownRating(rating: number | undefined): number | undefined {
  return Number.isNaN(rating) ? undefined : rating;
}

/** The speeds of play, as filters and ratings name them. */
export const SPEEDS = ['bullet', 'blitz', 'rapid', 'long', 'correspondence'] as const;

/** The ends of the scale of ratings. */
export const RATINGS = { min: 0, max: 3500 };

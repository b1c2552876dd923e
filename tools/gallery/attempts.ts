/** Made-up attempts at problems, the newest first. */
export const attempts = Array.from({ length: 2418 }, (_, i) => ({
  attempt: 2418 - i,
  date: Date.now() - i ** 2 * 400_000 - 130_000,
  problem: ((i + 3) * 7919) % 205_000,
  rating: 1500 + ((i * 37.7) % 400),
  type: ['Standard', 'Standard', 'Blitz', 'Practice'][i % 4],
  average: 20 + ((i * 13) % 90),
  time: 9 + ((i * 29) % 190),
  first: 5 + ((i * 7) % 20),
  userRating: 1652.4 - i * 0.7,
  mistake: i % 3 === 2 ? '23...Rxd4' : '',
}));
/**
 * The type is inferred from the generated rows, so a field added to or removed from them changes
 * it here without a second declaration to keep up.
 */
export type Attempt = (typeof attempts)[number];

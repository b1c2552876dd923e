import { exchange } from '../../foundation/net/ask.ts';

/** Messages about the reviews that users write in the stores. */
export const reviewMessages = {
  /** The user has gone to the store's page for a review. */
  'clicked-app-review': exchange<{ platform: number }, never>(),
};

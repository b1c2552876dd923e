import { exchange } from '../../foundation/net/ask.ts';

/** What the tooltip of a user's name shows. */
export interface UserFigures {
  userInfo: { username: string; title?: string };
  ratingInfo: { problem_set_name: string; rating: number; number_done: number }[];
}

export const usernameMessages = {
  'get-user-tooltip-data': exchange<{ username: string }, UserFigures>(),
};

import type { PlayingUI } from './playing-ui.ts';
import type { ViewPath } from './playing-views.ts';

/** The methods that show the pages around the board, by the ends of their addresses. */
export const PAGES = {
  '/challenges': 'showSeekingUI',
  '/my-current-games': 'showMyGamesUI',
  '/history': 'showHistoryUI',
  '/friends': 'showFriendsUI',
  '/online-players': 'showUsersUI',
  '/all-games': 'showGamesUI',
} as const satisfies Record<Exclude<ViewPath, '/game'>, keyof PlayingUI>;

type PlayingPage = keyof typeof PAGES;

export const playingPages = Object.keys(PAGES) as PlayingPage[];

/** What an address of online play asks for. */
export interface PlayingRequest {
  gameId?: string;
  page?: PlayingPage;
  /** Whether the address describes a new game. The screen reads the details from the address. */
  proposes?: true;
}

import type { PlyAnalysis } from '../chess/engine-lines.ts';
import { exchange, news } from '../foundation/net/ask.ts';
import type { SeekParams } from './xmpp/seek-stanzas.ts';

/** A challenge that the user has saved under a name. */
export interface Favourite {
  name: string;
  params: SeekParams;
}

/** All favourites of a user, in the service's format. */
export interface FavouritesRecord {
  version: number;
  favourites: Favourite[];
}

interface GamesQuery {
  startPosition: string;
  userBetaGames: boolean;
  userGames: boolean;
  sortBy: string;
  sortDir: string;
  offset: number;
  number: number;
  filters: [field: string, operator: string, value: unknown][];
}

/** A finished game as the service's game database keeps it. */
export interface StoredGame {
  game_id: string;
  white: string;
  black: string;
  /** The winner's letter, or "d". */
  result: 'w' | 'b' | 'd';
  result_type?: string;
  start_pos?: string;
  end_position?: string;
  moves_san?: string[];
  init_time?: number;
  per_move_time?: number;
  max_acc_time?: number;
  elowhite: number;
  eloblack: number;
  /** Seconds since the epoch. */
  finish_date?: number;
  ply?: string;
  rated: boolean;
}

/** The service's analysis of a game that the user has played, with the tactics that the user missed. */
export interface CompletedAnalysis {
  analysis: PlyAnalysis[];
  /** How many of the missed tactics are new in the user's set of problems, and how many problems the set has now. */
  foundTactics: number;
  userGamesAdded: number;
  difficulty: unknown;
  nags?: unknown;
}

/** Messages of the app's own service about online play. The games themselves are played over `XmppComms`. */
export const playingMessages = {
  'get-seek-favourites': exchange<object, { favourites?: FavouritesRecord }>(),
  /** Replaces the whole list. */
  'set-seek-favourites': exchange<{ favourites: FavouritesRecord }, object>(),
  /** The finished games of two players. */
  'get-games': exchange<GamesQuery, { result?: { games: StoredGame[] } }>(),
  /** The user has agreed to something, and needn't be asked again. */
  'set-dont-show': exchange<{ dontShowType: string; dontShow: boolean }, object>(),
  /** The connection to the playing service was lost. */
  'playing-disconnected': exchange<object, never>(),
  /** The connection is back. `disconnectedCount` is the number of losses, `reconnectTime` the seconds that it took. */
  'playing-reconnected': exchange<{ disconnectedCount: number; reconnectTime: number }, never>(),
  'analysis-completed': news<CompletedAnalysis>(),
  /** The user may not play online any more. */
  blocked: news<{ playing?: boolean }>(),
};

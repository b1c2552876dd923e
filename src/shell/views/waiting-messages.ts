import { exchange, news } from '../../foundation/net/ask.ts';

/** Something that waits for a user, such as a move of his or an answer. */
export interface Waiting {
  /** A feature's record has the words for it, and the way there. */
  kind:
    | 'running-game'
    | 'move'
    | 'challenge'
    | 'book-to-write'
    | 'book-to-read'
    | 'book-in-writing'
    | 'book-in-reading'
    | 'book-comment'
    | 'student'
    | 'repertoire'
    | 'tactics-comment'
    | 'endgames-comment'
    | 'master-game-comment';
  /** Which game, book or problem it is about. */
  id?: string | number;
  /** What a book or a repertoire is called. */
  title?: string;
  /** Who has asked or written. */
  username?: string;
}

/** The first of its kind, and how many there are. */
export interface WaitingKind extends Waiting {
  count: number;
}

/** What waits for the user. It also comes with the start data. */
export const waitingMessages = {
  'get-waiting': exchange<object, { waiting: WaitingKind[] }>(),
  'waiting-changed': news<object>(),
};

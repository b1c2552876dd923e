import { exchange, news } from '../../foundation/net/ask.ts';

/** What can wait for a user, the most urgent first. A feature's record has the words for each, and the way there. */
export const WAITING_KINDS = [
  'running-game',
  'move',
  'challenge',
  'ended-game',
  'student',
  'coach-accepted',
  'coach-refused',
  'coach-left',
  'coach-settings',
  'student-left',
  'book-to-write',
  'book-to-read',
  'book-comment',
  'tactics-comment',
  'endgames-comment',
  'master-game-comment',
  'repertoire',
  'book-in-writing',
  'book-in-reading',
] as const;

/** Something that waits for a user, such as a move of his or an answer. */
export interface Waiting {
  kind: (typeof WAITING_KINDS)[number];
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

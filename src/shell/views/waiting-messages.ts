import { exchange, news } from '../../foundation/net/ask.ts';

/**
 * The kinds of things that can wait for a user, the most urgent first. The features' records have the texts and links.
 */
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

/** Something that waits for a user, such as a game in which it is their move. */
export interface Waiting {
  kind: (typeof WAITING_KINDS)[number];
  /** The id of the game, the book or the problem. */
  id?: string | number;
  /** The title of the book or the repertoire. */
  title?: string;
  /** The user who has asked or written something. */
  username?: string;
}

/** The first thing of a kind, and how many there are. */
export interface WaitingKind extends Waiting {
  count: number;
}

/** Messages about what waits. The list of what waits for the user is also part of the start data. */
export const waitingMessages = {
  'get-waiting': exchange<object, { waiting: WaitingKind[] }>({ isSentOnce: true }),
  'waiting-changed': news<object>(),
  /** The service can't save the user's changes yet, as on a full disk. It tries again until it can. */
  'changes-waiting': news<object>(),
};

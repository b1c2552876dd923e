import { FIRST_RATING, oneDecimal, type Rated, ratingChanges } from '../problems/rating.ts';
import type { Store } from '../store.ts';
import type { Moment } from './guessed-games.ts';

/** One way of a user through a master's game. Only his first is rated. */
export interface Attempt {
  id: number;
  userId: number;
  gameId: number;
  isRated: boolean;
  isOver: boolean;
  /** How many moves of both sides were passed over as opening. */
  skipped: number;
}

/** A move that a user has played in the master's place. */
export interface Guess {
  attemptId: number;
  ply: number;
  /** In long algebraic form. */
  move: string;
  score: number;
  seconds: number;
  at: number;
  /** The user's rating after it, what it has changed there, and what it would change in a rated attempt. */
  rating: number;
  change: number;
  changeIfRated: number;
  positionRating: number;
  positionChange: number;
}

interface State {
  last: number;
  /** The oldest first. */
  attempts: Attempt[];
  /** By user id. */
  users: Record<string, Rated>;
  /** By game id and ply. */
  positions: Record<string, Rated>;
}

const LOWEST = 100;
const HIGHEST = 3500;

/** How users have guessed their way through the masters' games. */
export class Attempts {
  private readonly _state: State;
  /** Everybody's guesses, the oldest first, and the same by attempt. */
  private readonly _history: Guess[];
  private readonly _byAttempt = new Map<number, Guess[]>();
  private readonly _store: Store;

  constructor(store: Store) {
    this._store = store;
    this._state = store.part('guessing', { last: 0, attempts: [], users: {}, positions: {} });
    this._history = store.list('guesses');
    for (const guess of this._history) this._add(guess);
  }

  /** A user's attempts at a game, the oldest first. Only the last can go on. */
  of(userId: number, gameId: number): Attempt[] {
    return this._state.attempts.filter((attempt) => attempt.gameId === gameId && attempt.userId === userId);
  }

  /** Until then, what others say about a game could help a user with it. */
  hasFinished(userId: number, gameId: unknown): boolean {
    return this.of(userId, Number(gameId)).some(({ isOver }) => isOver);
  }

  /** The attempt with which a user goes on. A replay begins where the one before began. */
  current(userId: number, gameId: number): Attempt {
    const last = this.of(userId, gameId).at(-1);
    if (last && !last.isOver) return last;
    const id = ++this._state.last;
    const attempt = { id, userId, gameId, isRated: !last, isOver: false, skipped: last?.skipped ?? 0 };
    this._state.attempts.push(attempt);
    this._store.save();
    return attempt;
  }

  /** Lets an attempt begin after so many moves of both sides. */
  skip(attempt: Attempt, plies: number): void {
    attempt.skipped = plies;
    this._store.save();
  }

  guesses({ id }: Attempt): readonly Guess[] {
    return this._byAttempt.get(id) ?? [];
  }

  positionRating(gameId: number, { ply, firstRating }: Moment): Rated {
    return this._state.positions[`${gameId} ${ply}`] ?? { rating: firstRating, done: 0 };
  }

  /** Rates a guess, and saves it at once with all that it changes. */
  record(attempt: Attempt, moment: Moment, { move, score, seconds, isLast }: NewGuess): Guess {
    const { users, positions } = this._state;
    const { id, userId, gameId, isRated } = attempt;
    const user = users[userId] ?? { rating: FIRST_RATING, done: 0 };
    const position = this.positionRating(gameId, moment);
    const changes = ratingChanges(user, position, score);
    const after = isRated
      ? { user: changed(user, changes.solver), position: changed(position, changes.problem) }
      : { user, position };
    users[userId] = after.user;
    positions[`${gameId} ${moment.ply}`] = after.position;
    const guess = {
      attemptId: id,
      ply: moment.ply,
      move,
      score,
      seconds,
      at: Date.now(),
      rating: after.user.rating,
      change: oneDecimal(after.user.rating - user.rating),
      changeIfRated: changes.solver,
      positionRating: after.position.rating,
      positionChange: oneDecimal(after.position.rating - position.rating),
    };
    attempt.isOver = isLast;
    this._history.push(guess);
    this._add(guess);
    this._store.save();
    return guess;
  }

  private _add(guess: Guess): void {
    const earlier = this._byAttempt.get(guess.attemptId);
    if (earlier) earlier.push(guess);
    else this._byAttempt.set(guess.attemptId, [guess]);
  }
}

interface NewGuess extends Pick<Guess, 'move' | 'score' | 'seconds'> {
  /** The game holds no other move to guess. */
  isLast: boolean;
}

function changed({ rating, done }: Rated, change: number): Rated {
  return { rating: Math.min(Math.max(oneDecimal(rating + change), LOWEST), HIGHEST), done: done + 1 };
}

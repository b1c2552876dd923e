/*
 * Turns prepared games and stored guesses into the records that the app reads. A list entry sums
 * up a user's attempts at a game, a guess record sets one guess beside the verdicts on its
 * position, and the details give the facts of the game itself. Nothing is changed here: guesses
 * and ratings come from `Attempts`, verdicts from the game's moments, and the ply of a guess links
 * the two.
 */
import type { GtmGameDetails, GtmGameListEntry, GtmHistoryMove } from '../../src/analysis/masters/records.ts';
import { Move } from '../../src/chess/move.ts';
import { FIRST_RATING } from '../problems/rating.ts';
import type { Attempt, Attempts, Guess } from './attempts.ts';
import type { GuessedGame, Moment } from './guessed-games.ts';
import { RESULTS } from './master-games.ts';

/**
 * Without values the divisor is 1, so the result is 0 and not NaN.
 */
const average = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / (values.length || 1);

/** A game as a user's list shows it. */
export function listEntry(game: GuessedGame, attempts: Attempts, userId: number): GtmGameListEntry {
  // Opening a game already creates an attempt. Without this filter, a game that was merely looked
  // at would count as pending.
  const begun = attempts.of(userId, game.id).filter((attempt) => attempts.guesses(attempt).length > 0);
  const guesses = begun.flatMap((attempt) => attempts.guesses(attempt));
  const last = guesses.at(-1);
  // A game without moments has an average rating of 0, which `||` turns into `FIRST_RATING`.
  return {
    playgm_id: game.id,
    last_played: last ? new Date(last.at).toISOString() : '',
    av_score: average(guesses.map(({ score }) => score)),
    white_name: game.white,
    black_name: game.black,
    play_as_colour: game.colour,
    game_date: game.date,
    event: game.event,
    site: game.site,
    title: game.title,
    content_id: game.bookId,
    result: RESULTS[game.result] ?? '*',
    opening_name: game.opening,
    av_move_rating:
      average(game.moments.map((moment) => attempts.positionRating(game.id, moment).rating)) || FIRST_RATING,
    num_moves: Math.ceil(game.moves.split(' ').length / 2),
    pending_count: begun.filter(({ isOver }) => !isOver).length,
    completed_count: begun.filter(({ isOver }) => isOver).length,
    created: game.id,
  };
}

/** A guess as the app shows it, at once and later. */
export function guessRecord(guess: Guess, { isRated }: Attempt, game: GuessedGame): GtmHistoryMove {
  // The cast relies on `game` being the one that was guessed. Without a moment at this ply, the
  // destructuring throws.
  const { fen, master, judged } = game.moments.find(({ ply }) => ply === guess.ply) as Moment;
  const verdictOn = (move: string) => judged.find((each) => each.move === move)?.verdict ?? master.verdict;
  const write = (move: string) => Move.createFromLalg(move, fen).toPGN({ forceMoveNumber: true });
  return {
    move_lalg: guess.move,
    gm_move_lalg: master.move,
    move_pgn: write(guess.move),
    gm_move_pgn: write(master.move),
    best_eval: (judged[0] ?? master).verdict,
    gm_eval: master.verdict,
    played_eval: verdictOn(guess.move),
    score: guess.score,
    seconds: guess.seconds,
    unrated: !isRated,
    new_user_rating: guess.rating,
    rating_change: guess.change,
    theoretical_rating_change: guess.changeIfRated,
    new_game_move_rating: guess.positionRating,
    game_move_rating_change: guess.positionChange,
    usedOpening: guess.ply < game.openingLength,
  };
}

/** Where and how a game was played. Only masters' games have a page, which `game_id` leads to. */
export function gameDetails({ bookId, sourceId, opening, ...game }: GuessedGame): GtmGameDetails {
  const { white, black, date, site, event, eco, result } = game;
  const game_id = bookId === undefined ? sourceId : undefined;
  return { game_id, white, black, date, site, event, opening_name: opening, eco, result };
}

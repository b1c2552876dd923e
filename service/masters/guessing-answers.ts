import type { GtmGameListEntry, GtmGameToPlay } from '../../src/analysis/masters/records.ts';
import type { Answer, Answers, Data } from '../messages.ts';
import { wholeNumber } from '../problems/marking.ts';
import type { Attempt, Attempts, Guess } from './attempts.ts';
import { gameDetails, guessRecord, listEntry } from './game-records.ts';
import { type GuessedGame, type GuessedGames, type Moment, writeSolution } from './guessed-games.ts';
import { scoreGuess } from './verdicts.ts';

/** In seconds. */
const LONGEST = 3600;
const NO_GAME = { errorResult: 'noSuchGame' };

/** Guessing the moves of masters: for users only. */
export function guessingAnswers(games: GuessedGames, attempts: Attempts): Answers {
  const answers: Record<string, (data: Data, userId: number) => Data> = {
    // No game comes from a book.
    'get-gtm-gameslist': ({ cid }, userId) => ({
      games: cid === undefined ? games.all.map((game) => listEntry(game, attempts, userId)).sort(byProgress) : [],
    }),
    'get-gtm-game-to-play': ({ gtmGameId, isUuid }, userId) => {
      const game = isUuid ? undefined : games.find(gtmGameId);
      return game ? { ...open(game, attempts, userId) } : NO_GAME;
    },
    'skip-gtm-opening': ({ gameId }, userId) => {
      const game = games.findSource(gameId);
      const attempt = game && attempts.of(userId, game.id).at(-1);
      if (!attempt) return NO_GAME;
      // On another device, for the app offers it only before the first guess of a rated game.
      if (!attempt.isRated || attempts.guesses(attempt).length > 0) return { errorResult: 'alreadyGuessing' };
      attempts.skip(attempt, game.openingLength);
      return { plySkipped: game.openingLength };
    },
    'gtm-score-move': (data, userId) => {
      const game = games.find(data.playgm_id);
      const attempt = game && attempts.of(userId, game.id).find(({ id }) => id === Number(data.aid));
      if (!attempt) return NO_GAME;
      const guess = repeated(data, game, attempts.guesses(attempt)) ?? take(data, game, attempt, attempts);
      if (!guess) return { errorResult: 'notNextMove' };
      return {
        ...guessRecord(guess, attempt, game),
        playgm_attempt_id: attempt.id,
        ...(attempt.isOver && { historyMoves: history(attempt, game, attempts) }),
      };
    },
    'get-gtm-game-details': ({ gameId }) => {
      const game = games.findSource(gameId);
      return game ? { ...gameDetails(game) } : { ok: true };
    },
  };
  const forUsers =
    (answer: (data: Data, userId: number) => Data): Answer =>
    ({ data, session }) =>
      session.userId ? answer(data, session.userId) : { errorResult: 'notLoggedIn' };
  return Object.fromEntries(Object.entries(answers).map(([name, answer]) => [name, forUsers(answer)]));
}

/** First what waits to be finished, last what has been. */
const byProgress = (a: GtmGameListEntry, b: GtmGameListEntry) => progress(a) - progress(b);
const progress = (entry: GtmGameListEntry) => (entry.pending_count ? 0 : entry.completed_count ? 2 : 1);

/**
 * A game with the user's attempt at it. Who has finished the game is asked first whether he wants to see his last attempt:
 * then the record holds that one, and the next attempt's id.
 */
function open(game: GuessedGame, attempts: Attempts, userId: number): GtmGameToPlay {
  const attempt = attempts.current(userId, game.id);
  const finished = attempts.guesses(attempt).length === 0 ? attempts.of(userId, game.id).at(-2) : undefined;
  const shown = finished ?? attempt;
  return {
    playgm_id: game.id,
    game_id: game.sourceId,
    game_ended: shown.isOver,
    is_rated: attempt.isRated,
    pgn: writeSolution(game),
    play_as_colour: game.colour,
    playgm_attempt_id: attempt.id,
    skippedOpening: shown.skipped,
    historyMoves: history(shown, game, attempts),
    white_name: game.white,
    black_name: game.black,
  };
}

const history = (attempt: Attempt, game: GuessedGame, attempts: Attempts) =>
  attempts.guesses(attempt).map((guess) => guessRecord(guess, attempt, game));

/** The same guess as it came before, when its answer was lost. */
function repeated({ f, uml }: Data, { moments }: GuessedGame, guesses: readonly Guess[]): Guess | undefined {
  const asked = moments.find(({ fen }) => fen === f);
  return guesses.find(({ ply, move }) => ply === asked?.ply && move === uml);
}

/** Scores a guess by the service's own verdicts. Nothing when it is for another move than the next, or not legal. */
function take(data: Data, game: GuessedGame, attempt: Attempt, attempts: Attempts): Guess | undefined {
  const moment = nextMoment(attempt, game, attempts);
  const guessed = moment?.judged.find(({ move }) => move === data.uml);
  if (!moment || !guessed || moment.fen !== data.f || moment.master.move !== data.gml) return undefined;
  return attempts.record(attempt, moment, {
    move: guessed.move,
    score: scoreGuess(guessed.verdict, moment.master.verdict),
    seconds: wholeNumber(data.s, LONGEST),
    isLast: moment === game.moments.at(-1),
  });
}

function nextMoment(attempt: Attempt, { moments }: GuessedGame, attempts: Attempts): Moment | undefined {
  const last = attempts.guesses(attempt).at(-1);
  return moments.find(({ ply }) => (last ? ply > last.ply : ply >= attempt.skipped));
}

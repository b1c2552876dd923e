/*
 * Gathers what a user has done from four sources and brings it into one form, so that days and
 * figures can be worked out without knowing where a deed came from. Nothing is kept between calls.
 */
import { escapeNode } from '../../src/playing/xmpp/addresses.ts';
import type { User } from '../accounts/accounts.ts';
import type { Attempts } from '../masters/attempts.ts';
import type { Repertoires } from '../openings/repertoires.ts';
import { ENDGAME, TACTIC } from '../problems/problem-sets.ts';
import type { Solvers } from '../problems/solvers.ts';
import type { FinishedGames } from '../xmpp/games/finished-games.ts';
import type { Deed } from './activity.ts';

/** The kinds of activity besides `TACTIC` and `ENDGAME`, as the app numbers them. */
const PLAYING = 2;
const GUESSING = 3;
export const GLOBAL = 8;
const OPENINGS = 9;

export interface DeedSources {
  solvers: Pick<Solvers, 'attemptsOf'>;
  finishedGames: Pick<FinishedGames, 'of'>;
  guessing: Pick<Attempts, 'guessesOf'>;
  repertoires: Pick<Repertoires, 'answersOf'>;
}

/** Everything that a user has trained and played, by the kind of activity. Each kind is in chronological order. */
export function deedsOf(user: User, sources: DeedSources): [kind: number, deeds: Deed[]][] {
  // Goes through all attempts once per type. Only these deeds take over a `day` that was recorded
  // with them.
  const solved = (type: number) =>
    sources.solvers.attemptsOf(user.id).flatMap((attempt): Deed | [] => {
      const { at, day, setId, correct, seconds, rating, problemRating } = attempt;
      if (attempt.type !== type) return [];
      return { at, day, setId, isGood: correct, seconds, rating, opponent: problemRating };
    });
  // Turned round to put the oldest game first.
  const games = sources.finishedGames.of(escapeNode(user.username)).reverse();
  const played = games.filter(({ score }) => score !== null); // the others were aborted
  const guesses = sources.guessing.guessesOf(user.id);
  const answers = sources.repertoires.answersOf(user.id).map(({ c, t }): Deed => {
    // A device's clock may be ahead: an answer dated an hour from now counts as given now. Time
    // and ratings aren't known for answers, hence the zeros.
    return { at: Math.min(t, Date.now()), isGood: c, seconds: 0, rating: 0, opponent: 0 };
  });
  return [
    [TACTIC, solved(TACTIC)],
    [ENDGAME, solved(ENDGAME)],
    [
      PLAYING,
      played.map(({ at, score, seconds, rating, opponentRating }) => {
        return { at, isGood: score === 1, seconds, rating, opponent: opponentRating };
      }),
    ],
    [
      GUESSING,
      guesses.map(({ at, change, seconds, rating, positionRating }) => {
        // A guess that changes nothing isn't good.
        return { at, isGood: change > 0, seconds, rating, opponent: positionRating };
      }),
    ],
    [OPENINGS, answers.sort((a, b) => a.at - b.at)],
  ];
}

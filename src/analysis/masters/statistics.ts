/*
 * Keeps running totals of a user's guesses and renders them as a list of labelled rows. Each guess
 * adds to the plain sums, then its best evaluation is classed as won, even or lost, and the played
 * one shows whether the move threw the position away. Those classes supply the denominators for
 * the shares of turned games. A reset clears the totals between games but leaves the last rating.
 */
import { numberText } from '../../foundation/i18n/number-text.ts';
import { colon, translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { clockFace } from '../../foundation/time/clock-face.ts';
import { SECOND } from '../../foundation/time/units.ts';
import type { GtmHistoryMove, SolutionEval } from './records.ts';

/** The limits for won, lost and even positions, in centipawns. The limits themselves are included. */
export interface EvalLimits {
  /**
   * These limits apply to centipawn scores only. For a mate, the sign of the score decides.
   */
  minWinningMaterialEval: number;
  minLosingMaterialEval: number;
  minEvenMaterialEval: number;
  maxEvenMaterialEval: number;
}

/** What the statistics need to know about a guess. */
interface CountedGuess
  extends Pick<
    GtmHistoryMove,
    'score' | 'rating_change' | 'new_user_rating' | 'seconds' | 'best_eval' | 'played_eval'
  > {
  /**
   * Decided by the caller, since the picked fields don't include the moves themselves.
   */
  matchesMaster: boolean;
}

const NOTHING = {
  movesPlayed: 0,
  gmMatches: 0,
  bestMoveMatches: 0,
  totalScores: 0,
  totalBonusScores: 0,
  totalRatingChange: 0,
  totalSeconds: 0,
  totalInWin: 0,
  totalInEven: 0,
  totalInLoss: 0,
  winToLoss: 0,
  winToEven: 0,
  evenToLoss: 0,
};

/** How well the user has guessed in the current game. */
export class GuessStatistics {
  private readonly _limits: EvalLimits;
  /**
   * A copy, because counting changes it in place and `NOTHING` must stay at zero for the next
   * reset.
   */
  private _counts = { ...NOTHING };
  /** The user's rating, which is kept from game to game. */
  private _lastRating: number | undefined;

  constructor(limits: EvalLimits) {
    this._limits = limits;
  }

  get guesses(): number {
    return this._counts.movesPlayed;
  }

  reset(): void {
    this._counts = { ...NOTHING };
  }

  count(guess: CountedGuess): void {
    const { score, best_eval: best, played_eval: played } = guess;
    const counts = this._counts;
    counts.movesPlayed++;
    if (guess.matchesMaster) counts.gmMatches++;
    // Compares evaluations, not moves, so another move that is just as good counts too. Both
    // fields are needed: a mate score of -2 is not the same as -2 centipawns.
    if (played.score === best.score && played.isMate === best.isMate) counts.bestMoveMatches++;
    // A score of exactly 1 earns no bonus.
    if (score > 1) counts.totalBonusScores++;
    counts.totalScores += score;
    counts.totalRatingChange += guess.rating_change;
    counts.totalSeconds += guess.seconds;
    this._lastRating = guess.new_user_rating;
    this._countPosition(best);
    this._countTurn(best, played);
  }

  /**
   * The order matters where the limits meet. With 180 as both the lower limit for won and the
   * upper one for even, a score of 180 counts as won only.
   */
  private _countPosition(best: SolutionEval): void {
    if (this._isWinning(best)) this._counts.totalInWin++;
    else if (this._isEven(best)) this._counts.totalInEven++;
    else if (this._isLosing(best)) this._counts.totalInLoss++;
  }

  /**
   * Counts at most one turn per guess. From a best score of 179, playing -180 counts as even to
   * loss even if -180 is also within the even limits, because only the losing test is made here.
   */
  private _countTurn(best: SolutionEval, played: SolutionEval): void {
    if (this._isWinning(best) && this._isLosing(played)) this._counts.winToLoss++;
    else if (this._isWinning(best) && this._isEven(played)) this._counts.winToEven++;
    else if (this._isEven(best) && this._isLosing(played)) this._counts.evenToLoss++;
  }

  private _isWinning({ isMate, score }: SolutionEval): boolean {
    // A mate score of 0 counts as won, as do positive ones.
    return score >= (isMate ? 0 : this._limits.minWinningMaterialEval);
  }

  private _isLosing({ isMate, score }: SolutionEval): boolean {
    return isMate ? score < 0 : score <= this._limits.minLosingMaterialEval;
  }

  private _isEven({ isMate, score }: SolutionEval): boolean {
    // A mate is never even, however small its number.
    return !isMate && score >= this._limits.minEvenMaterialEval && score <= this._limits.maxEvenMaterialEval;
  }

  markup(): Markup {
    const counts = this._counts;
    const { movesPlayed, totalInWin, totalInEven } = counts;
    const { rating, matches, average } = this._mainRows();
    return html`<dl class="ov-gtm-statistics">${[
      rating,
      matches,
      row(translate('Bonus Moves'), counts.totalBonusScores),
      row(translate('Moves Played'), movesPlayed),
      row(translate('Turned Win To Loss'), share(counts.winToLoss, totalInWin)),
      row(translate('Turned Win To Even'), share(counts.winToEven, totalInWin)),
      row(translate('Turned Even To Loss'), share(counts.evenToLoss, totalInEven)),
      row(translate('Total Time'), clockFace(counts.totalSeconds * SECOND)),
      average,
    ]}</dl>`;
  }

  /** The most important rows, for the end of a game. */
  summary(): Markup {
    // The rows appear in the order in which `_mainRows` lists its properties.
    return html`<dl class="ov-gtm-statistics">${Object.values(this._mainRows())}</dl>`;
  }

  private _mainRows() {
    const { movesPlayed, gmMatches, bestMoveMatches, totalScores, totalRatingChange } = this._counts;
    // The rating is "?" until a guess has been counted. The change in brackets covers the current
    // game only, for example "1526.2 (2.50)".
    const rating = `${this._lastRating === undefined ? '?' : numberText(this._lastRating, 1)} (${numberText(totalRatingChange, 2)})`;
    return {
      rating: row(translate('Rating'), rating),
      matches: [
        row(translate('Master Matches'), share(gmMatches, movesPlayed)),
        row(translate('Engine Matches'), share(bestMoveMatches, movesPlayed)),
      ],
      average: row(translate('Average Score'), movesPlayed ? numberText((totalScores / movesPlayed) * 10, 2) : 0),
    };
  }
}

const row = (label: string, value: string | number) => html`<div><dt>${label}${colon()}</dt><dd>${value}</dd></div>`;

/** "3/12 (25.0%)" */
const share = (part: number, whole: number) =>
  `${part}/${whole} (${whole ? numberText((part / whole) * 100, 1) : '-'}%)`;

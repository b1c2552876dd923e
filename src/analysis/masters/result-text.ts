/*
 * Turns a scored guess into the markup of the result panel. One part grades the score and compares
 * the user's move with those of master and engine, the other shows the rating changes. Verdicts
 * are compared as they are stored, and the view matters only when they become text. The class for
 * the score is exported too, so that the review colours a guess by the same limits.
 */
import { translateSan } from '../../chess/notation/numbered-move.ts';
import { compareEvals } from '../../chess/quality/compare.ts';
import { english } from '../../foundation/i18n/english.ts';
import { numberText } from '../../foundation/i18n/number-text.ts';
import { colon, translate } from '../../foundation/i18n/translate.ts';
import { translateMarkup } from '../../foundation/i18n/translate-markup.ts';
import { html, type Markup, trusted } from '../../foundation/markup.ts';
import { roundDecimal } from '../../foundation/util/numbers.ts';
import type { ScoredGuess } from './records.ts';
import { type EvalView, verdictText } from './verdict-text.ts';

/** The grades of a guess. The first one whose test holds for the score counts. */
const GRADES = [
  { holds: (score: number) => score > 1, label: english('Great Move'), tone: 'good' },
  { holds: (score: number) => score >= 0.85, label: english('Good Move'), tone: 'good' },
  { holds: (score: number) => score > 0.6, label: english('Ok Move'), tone: 'good' },
  { holds: (score: number) => score > 0.4, label: english('Average Move'), tone: 'medium' },
  { holds: (score: number) => score > 0.3, label: english('Poor Move'), tone: 'bad' },
];
/**
 * Applies to 0.3 and below, and also to NaN, for which no comparison holds.
 */
const WORST = { label: english('Bad Move'), tone: 'bad' };

/**
 * The search relies on the falling limits in the list. With the lowest one first, a score of 0.9
 * would already stop at "Poor Move".
 */
const gradeOf = (score: number) => GRADES.find(({ holds }) => holds(score)) ?? WORST;

/** The class that colours a guess by its score. */
export const scoreClass = (score: number): string => `ov-gtm-score-${gradeOf(score).tone}`;

/** How good a guess was, compared with the master's and the engine's move. */
export function guessOutcome(guess: ScoredGuess, view: EvalView): Markup {
  const { score, usedOpening } = guess;
  const opening = usedOpening && ` (${translate('Opening')})`;
  return html`<div class="ov-gtm-score-header ${scoreClass(score)}">${translate(gradeOf(score).label)} - ${translate('Score')}${colon()}${figure(10 * score)}${opening}</div>
    <div class="ov-gtm-score-played-best-master">${comparison(guess, view).map((line) => html`<div>${line}</div>`)}</div>`;
}

/**
 * Returns two lines: what was played, and who found the best move or else what the engine's
 * verdict was.
 */
function comparison(guess: ScoredGuess, view: EvalView): Markup[] {
  const { best_eval: best, gm_eval: master, played_eval: played, score, move_pgn, gm_move_pgn } = guess;
  const text = (verdict: typeof best) => html`${verdictText(verdict, view)}`;
  // Compares verdicts and not moves, so a different move with an equal verdict also counts as the
  // best.
  const isBest = (verdict: typeof best) => compareEvals(best, verdict) === 0;
  const engine = () => translateMarkup('Engine Move Eval: {ENGINE_MOVE_EVAL}', { ENGINE_MOVE_EVAL: text(best) });
  const own = { USER_MOVE: moveText(move_pgn), USER_MOVE_EVAL: text(played) };
  // This is a comparison of texts, number included. Both must write the piece in the same way, as
  // a letter or as a figurine, to count as the same move.
  if (move_pgn === gm_move_pgn) {
    // If the engine had something better, the score picks the wording: from 1 on it is a plain
    // master move, from 0.65 a suboptimal one, and 0.64 is a blunder.
    return isBest(master)
      ? [translateMarkup(MASTER_MOVE, own), html`${translate('You played the best engine move')}`]
      : [translateMarkup(score >= 1 ? MASTER_MOVE : score >= 0.65 ? SUBOPTIMAL : BLUNDER, own), engine()];
  }
  const both = { ...own, MASTER_MOVE: moveText(gm_move_pgn), MASTER_MOVE_EVAL: text(master) };
  // The user is tested first, so he gets the credit when his verdict and the master's both equal
  // the best.
  return [
    translateMarkup('{USER_MOVE} {USER_MOVE_EVAL} Master: {MASTER_MOVE} {MASTER_MOVE_EVAL}', both),
    isBest(played)
      ? html`${translate('You played the best engine move')}`
      : isBest(master)
        ? html`${translate('Master played the best engine move')}`
        : engine(),
  ];
}

/**
 * These three templates are filled from the same values, so they must keep to the placeholders
 * USER_MOVE and USER_MOVE_EVAL.
 */
const MASTER_MOVE = english('Played Master Move: {USER_MOVE} ({USER_MOVE_EVAL})');
const SUBOPTIMAL = english('Played Suboptimal Master Move: {USER_MOVE} ({USER_MOVE_EVAL})');
const BLUNDER = english('Played Master Blunder: {USER_MOVE} ({USER_MOVE_EVAL})');

/** Matches a text whose only markup is figurines. */
const FIGURINES = /^(?:[^<>]|<span class="ov-move-figure">[^<>]*<\/span>)*$/;

/** A move with the user's piece letters. */
function moveText(san: string): Markup {
  // A text with figurines is markup already, and escaping would show its tags. It is passed on as
  // markup only if the pattern matches it from start to end; any other text is inserted as plain
  // text.
  if (san.includes('ov-move-figure') && FIGURINES.test(san)) return trusted(san);
  return html`${translateSan(san)}`;
}

/** How a guess has changed the ratings of the user and of the position. */
export function guessRatings(guess: ScoredGuess): Markup {
  const { unrated, new_user_rating, rating_change, new_game_move_rating, game_move_rating_change } = guess;
  // An unrated guess changes nothing, so the change it would have brought stands in brackets: "0
  // [+3.02]".
  const change = unrated ? `0 [${signed(guess.theoretical_rating_change)}]` : signed(rating_change);
  const user = html`${figure(new_user_rating)} (${change})`;
  const position = html`${figure(new_game_move_rating)} (${signed(game_move_rating_change)})`;
  return html`<div>${translateMarkup('User: {USER_RATING_CHANGE}', { USER_RATING_CHANGE: user })}</div>
    <div>${translateMarkup('Position: {MOVE_RATING_CHANGE}', { MOVE_RATING_CHANGE: position })}</div>`;
}

/** A number with one decimal, or with two if it is only slightly above a whole number. */
function figure(value: number): string {
  // 1523.04 is 0.04 above 1523 and keeps two decimals, as one would hide the difference; 1523.7
  // gets one. Whole numbers get two, as in "10.00". For a negative number the difference is never
  // above zero, so it has two as well: "-1.90".
  const decimals = value - Math.trunc(value) < 0.06 ? 2 : 1;
  return numberText(roundDecimal(value, decimals), decimals);
}

/**
 * A negative number brings its own minus, and zero stays without a sign.
 */
const signed = (value: number) => (value > 0 ? '+' : '') + figure(value);

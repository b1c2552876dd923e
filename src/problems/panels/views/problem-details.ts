/*
 * Turns a problem's record into markup for a header and for a content block with the figures of
 * one main rating type and a closed list of the others. `toggleOtherRatings` works later on the
 * drawn content and finds its parts by class, so the class names tie it to the markup. Whether the
 * record is an endgame decides the addresses of the links and whether figures about moves appear.
 * The place for the source game is left empty here.
 */
import './problem-details.css';
import { numberText } from '../../../foundation/i18n/number-text.ts';
import { colon, translate, translateSub } from '../../../foundation/i18n/translate.ts';
import { Logger } from '../../../foundation/logger.ts';
import { html, type Markup } from '../../../foundation/markup.ts';
import { roundDecimal } from '../../../foundation/util/numbers.ts';
import { ButtonElement } from '../../../ui/controls/button.ts';
import { glyph } from '../../../ui/controls/glyph.ts';
import { problemAddress } from '../../problem-address.ts';
import { ENDGAMES, TACTICS } from '../../problem-kinds.ts';
import { TACTIC_MODES } from '../../rated-sets.ts';
import type { ProblemRatingStats, ProblemRecord } from '../../records.ts';
import { ProblemResult } from '../problem-result.ts';
import { solvingTime } from './time-texts.ts';

const log = new Logger('problem-info');
/** The rating type whose rating the header shows if the user's attempt didn't change the rating. */
const STANDARD = TACTIC_MODES.standard;

/** The problem's rating, with what the user's attempt changed, and its number as a link. */
export function detailsHeader(record: ProblemRecord, isGuest: boolean): Markup {
  const { problem_id: id, ratings = [], newRating, rating_change: change, replaces = 0 } = record;
  // A record without the standard type shows its first rating instead. If there are no ratings at
  // all, this is undefined.
  const standard = ratings.find(({ rating_subtype }) => rating_subtype === STANDARD) ?? ratings[0];
  // The tests are for undefined, so a change of exactly 0 still counts as a change. Guests get the
  // problem's rating even when the record holds a change.
  const rating =
    isGuest || newRating === undefined || change === undefined
      ? standard && numberText(standard.rating)
      : ProblemResult.getRatingChangeHtml(newRating, change);
  const address = problemAddress(kindOf(record), Number(id));
  const label = translateSub('Problem number {PROBLEM_NUMBER}', { PROBLEM_NUMBER: id });
  const link = html`<a class="ov-mobile-route-link ov-prob-id" href="${address}" aria-label="${label}" data-tooltip>#${id}</a>`;
  // The default of 0 means that a record without a predecessor gets no link.
  const older =
    replaces > 0 &&
    html` <span>(<a class="ov-mobile-route-link" href="${viewingAddress(record, replaces)}" aria-label="${translateSub('Replaces {PROBLEM_NUMBER}', { PROBLEM_NUMBER: replaces })}" data-tooltip>${glyph('undo')}</a>)</span>`;
  return html`<span class="ov-problem-info-header"><span>${rating}</span> ${link}${older}</span>`;
}

/** How all solvers did, a place for the source game, and whether the problem is still in use. */
export function detailsContent(record: ProblemRecord): Markup {
  const { ratings = [], active, replaced_by: successor } = record;
  // If no entry has the problem's own rating type, the last one becomes the main one. Without
  // ratings the main figures are left out.
  const main = ratings.find(({ rating_subtype }) => rating_subtype === record.problem_rating_type) ?? ratings.at(-1);
  // The main entry is excluded by identity, not by its type. With main type 0 and 240, 812 and 0
  // attempts for the types 0, 1 and 40692, just type 1 remains.
  const others = ratings.filter((stats) => stats !== main && stats.number_done > 0);
  const disabled = !active && html`<span class="ov-disabled-problem">${translate('Disabled')}</span> `;
  // A missing successor becomes NaN, which is not above 0, so it gives no link, just as 0 does.
  const replaced =
    Number(successor) > 0 &&
    html`<span>${translate('Replaced by')}${colon()}<a class="ov-mobile-route-link" href="${viewingAddress(record, successor)}">${successor}</a></span>`;
  return html`<div class="ov-problem-info-content">
    ${main && figures(record, main)}
    <div class="ov-problem-source" role="group" aria-label="${translate('Source game')}"></div>
    ${others.length > 0 && otherRatings(record, others)}
    ${(disabled || replaced) && html`<div class="ov-problem-info-state">${disabled}${replaced}</div>`}
  </div>`;
}

/** Opens or closes the figures of the other rating types. */
export function toggleOtherRatings(panel: Element): void {
  // `toggle` returns true when it has added the class, which means hidden, hence the negation.
  // Call this for content that has other ratings, since the button exists only then.
  const isOpen = !panel.querySelector('.ov-problem-info-extra-ratings')?.classList.toggle('ov-hidden');
  const button = panel.querySelector('.ov-problem-info-more-ratings-button') as ButtonElement;
  button.iconName = isOpen ? 'remove_circle' : 'add_circle';
  button.querySelector('button')?.setAttribute('aria-expanded', String(isOpen));
}

function otherRatings(record: ProblemRecord, others: ProblemRatingStats[]): Markup {
  const title = translate('Show other rating types');
  // The plus icon and the `aria-expanded` of false must agree with the `ov-hidden` on the list
  // below. `toggleOtherRatings` changes all three together.
  const button = ButtonElement.create(
    { iconOnly: true, iconName: 'add_circle', title, attributes: [['aria-expanded', 'false']] },
    'ov-problem-info-more-ratings-button',
  );
  // These sets get a figure for their rating, which the main figures lack.
  const sets = others.map(
    (stats) =>
      html`<div class="ov-problem-info-set-name">${translate(stats.problem_set_name)}${colon()}</div>${figure(translate('Rating'), numberText(stats.rating))}${figures(record, stats)}`,
  );
  return html`<div class="ov-problem-info-more-ratings"><span aria-hidden="true">${title}</span>${button}</div>
    <div class="ov-problem-info-extra-ratings ov-hidden">${sets}</div>`;
}

function figures(record: ProblemRecord, stats: ProblemRatingStats): Markup {
  // Accuracy is a rounded percentage: 131 correct of 240 is 54.6, shown as 55%. With no attempts a
  // dash takes its place, as 0 / 0 would be NaN.
  const { av_seconds: seconds, number_done: done, number_correct: correct } = stats;
  // A bad average is logged, and the other figures are still drawn.
  if (typeof seconds !== 'number') log.error(stats, 'Bad average time');
  return html`${[
    figure(translate('Average time'), solvingTime(seconds)),
    figure(translate('Accuracy'), `${done ? Math.round((100 * correct) / done) : '-'}%`),
    isEndgame(record) && endgameFigures(stats),
    figure(translate('Number of attempts for all users'), done),
  ]}`;
}

/** An endgame that nobody had played before has no averages. */
function endgameFigures({ av_num_moves, av_total_subopt = 0, av_score = 0 }: ProblemRatingStats): Markup | undefined {
  if (typeof av_num_moves !== 'number') return undefined;
  const moves = translateSub('{AV_NUM_MOVES} av moves', { AV_NUM_MOVES: roundDecimal(av_num_moves, 1) });
  const extra = translateSub('{EXTRA_MOVES} extra', { EXTRA_MOVES: roundDecimal(av_total_subopt, 1) });
  // The score is a fraction, so 0.873 becomes 87%. A score of 0, which is also the default, is not
  // shown.
  const score = translateSub('{AVERAGE_SCORE}% score', { AVERAGE_SCORE: Math.round(100 * av_score) });
  return html`${[
    figure(translate('Average number of moves taken'), moves),
    figure(translate('Average number of extra moves'), extra),
    av_score > 0 && figure(translate('Average score'), score),
  ]}`;
}

/** A figure with its label. Touch screens have no tooltips, so the style sheet writes the label beside the value. */
function figure(label: string, value: string | number): Markup {
  return html`<span class="ov-problem-info-figure" aria-label="${label}" data-tooltip>${value}</span>`;
}

const isEndgame = ({ problem_type }: ProblemRecord) => problem_type === ENDGAMES.type;
/**
 * A type other than that of endgames is treated as a tactic.
 */
const kindOf = (record: ProblemRecord) => (isEndgame(record) ? ENDGAMES : TACTICS);

/**
 * For the links to the problem that was replaced and to the successor. Both are taken to be of the
 * same kind as the record, and both pass `true`, unlike the header's link to the problem itself.
 */
function viewingAddress(record: ProblemRecord, id: number | undefined): string {
  return problemAddress(kindOf(record), Number(id), true);
}

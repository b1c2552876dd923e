/*
 * Renders one fixed history of three guesses as result texts, as statistics and as a review of the
 * game. These views read the same `HISTORY`, so a changed entry shows up in each of them. The
 * review is drawn twice, the second time with the notes of an annotated game added.
 */
import '../../src/analysis/masters/review.css';
import '../../src/board/notation/move-list.ts';
import '../../src/ui/controls/collapsible.ts';
import { withAnnotation } from '../../src/analysis/masters/book-annotation.ts';
import type { GtmHistoryMove } from '../../src/analysis/masters/records.ts';
import { guessOutcome, guessRatings } from '../../src/analysis/masters/result-text.ts';
import { rebuildMoveList } from '../../src/analysis/masters/review.ts';
import { GuessStatistics } from '../../src/analysis/masters/statistics.ts';
import { guess, LIMITS, spanishGame, VIEW, verdict } from '../../src/analysis/masters/test-samples.ts';
import type { MoveListDisplay } from '../../src/board/notation/move-list.ts';
import { html } from '../../src/foundation/markup.ts';
import { addSection } from './section.ts';

/**
 * The master's half of the second guess. It is spread in first, and the player's own move and
 * score are added beside it.
 */
const KNIGHT = { best_eval: verdict(35), gm_eval: verdict(30), gm_move_lalg: 'g1f3', gm_move_pgn: '2.Nf3' };
/**
 * The entries follow the order of the game, because the review sets them against its moves: the
 * opening, then a guess at move 2 that loses 7.4 points, then an unrated one at move 3.
 */
const HISTORY: GtmHistoryMove[] = [
  guess({ usedOpening: true }),
  guess({ ...KNIGHT, move_lalg: 'f2f3', move_pgn: '2.f3', played_eval: verdict(-60), score: 0.2, rating_change: -7.4 }),
  guess({
    gm_move_lalg: 'f1b5',
    gm_move_pgn: '3.Bb5',
    move_lalg: 'f1c4',
    move_pgn: '3.Bc4',
    score: 0.5,
    unrated: true,
  }),
];

/** Shows each result of a player's guesses, their statistics, and the review of the game. */
export function show(page: Element): void {
  const results = HISTORY.map(
    (entry) => html`<div class="ov-gtm-result"><div class="ov-gtm-result-outcome">${guessOutcome(entry, VIEW)}</div>
      <div class="ov-gtm-result-rating">${guessRatings(entry)}</div></div>`,
  );
  addSection(page, 'Results', html`<div class="row">${results}</div>`);
  const statistics = new GuessStatistics(LIMITS);
  for (const entry of HISTORY) {
    // `matchesMaster` is worked out here from the two moves: f2f3 against g1f3 gives false. The
    // spread makes a new object, so the shared history stays as it is for the reviews.
    statistics.count({ ...entry, matchesMaster: entry.move_lalg === entry.gm_move_lalg });
  }
  addSection(page, 'Statistics', html`<ov-collapsible start-open>${statistics.markup()}</ov-collapsible>`);
  showReview(page, 'Review');
  // The main line has the master's moves from the history, 2. Nf3 and 3. Bb5, so the comment and
  // the variation belong to the game under review.
  showReview(page, 'Review of a game from a book', '1. e4 {Best by test.} (1. d4 d5) e5 2. Nf3 Nc6 3. Bb5 a6 *');
}

function showReview(page: Element, title: string, annotation?: string): void {
  const section = addSection(page, title, html`<move-list folding="true" useFigurineNotation="true"></move-list>`);
  const { moveList } = rebuildMoveList(spanishGame(), HISTORY, { skippedOpening: 0, forReview: true, view: VIEW });
  const list = section.querySelector('move-list') as MoveListDisplay;
  // Without an annotation, or with an empty one, the rebuilt list is shown as it is.
  list.setFromMoveList(annotation ? withAnnotation(moveList, annotation) : moveList);
}

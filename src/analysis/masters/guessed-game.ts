import { BLACK, type Colour, WHITE } from '../../chess/piece.ts';
import { withAnnotation } from './book-annotation.ts';
import { moveHeader } from './comment-headers.ts';
import type { GuessView } from './guess-view.ts';
import type { GtmGameToPlay, GtmHistoryMove, ScoredGuess } from './records.ts';
import { rebuildMoveList } from './review.ts';
import type { Solution } from './solution.ts';
import type { EvalView } from './verdict-text.ts';

/** A master game on the screen, while it is guessed or reviewed. */
export class GuessedGame {
  readonly record: GtmGameToPlay;
  readonly solution: Solution;
  readonly colour: Colour;
  /** Ends when another game replaces this one. */
  readonly life: AbortSignal;
  readonly evalView: EvalView;
  attemptId: number;
  /** The number of half-moves that were skipped as the opening. */
  skippedOpening: number;
  private readonly _view: GuessView;
  /** The guesses by the ply number of the position after the master's move. */
  private _guesses: (ScoredGuess | undefined)[] = [];

  constructor(record: GtmGameToPlay, solution: Solution, view: GuessView, whiteView: boolean, life: AbortSignal) {
    this.record = record;
    this.solution = solution;
    this.colour = record.play_as_colour === 'w' ? WHITE : BLACK;
    this.life = life;
    this.evalView = { colour: this.colour, whiteView };
    this.attemptId = record.playgm_attempt_id;
    this.skippedOpening = record.skippedOpening;
    this._view = view;
  }

  get isUsersTurn(): boolean {
    return !this.solution.next.atEnd && this.solution.next.toMove() === this.colour;
  }

  /** Goes to the start position, and removes all moves. */
  restart(): void {
    const { game } = this.solution;
    this.solution.toStart();
    this._view.board.initFromFen(game.startFen);
    this._view.moveList.setPGNGame(game);
  }

  /** Shows the moves guessed so far. For a review, the lines of master, user and engine are beside them. */
  showHistory(history: readonly GtmHistoryMove[], forReview: boolean): void {
    const { skippedOpening, evalView: view } = this;
    const { moveList, shown } = rebuildMoveList(this.solution, history, { skippedOpening, forReview, view });
    const annotation = forReview && this.record.content_pgn;
    this._guesses = shown;
    this._view.moveList.setFromMoveList(annotation ? withAnnotation(moveList, annotation) : moveList);
    this._view.moveList.jumpToBeginning();
  }

  /** Shows the result of a new guess, and stores it for `followBoard`. */
  showGuess(guess: ScoredGuess): void {
    this._guesses[this.solution.next.getPlyNumber() + 1] = guess;
    this._view.showResult(guess, this.evalView);
  }

  /** Updates everything around the board for the position that it shows. */
  followBoard(): void {
    const { moveList, bar, panels } = this._view;
    const list = moveList.moveList;
    const next = list.getCurrentMove();
    if (!next.isMainLine()) return;
    const ply = next.getPlyNumber();
    const played = ply - list.getStartPlyNumber();
    panels.follow(played, moveHeader(this.solution, played));
    // The last position has no guess of its own.
    const guess = this._guesses[ply] ?? this._guesses[ply + 1] ?? this._guesses[ply - 1];
    if (guess) this._view.showResult(guess, this.evalView);
    bar.showMoveNumber(next.getMoveNumber(), this.solution.length);
  }
}

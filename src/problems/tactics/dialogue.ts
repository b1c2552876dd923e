import { markdownArrived } from '../../board/markdown/comment-text.ts';
import { MoveListRenderer } from '../../board/notation/move-list-renderer.ts';
import type { Move } from '../../chess/move.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import type { InteractivePanel } from '../screen/interactive-panel.ts';
import type { ScreenContext } from '../screen/screen-context.ts';
import { hasNag, NO_COMMENT } from '../solution/codes.ts';
import { Commentary } from '../solution/commentary.ts';
import type { Solution } from '../solution/read-solution.ts';

/**
 * What a problem tells the user at each step of its solution. An interactive problem shows its author's comments and
 * arrows. Any other speaks only if the user couldn't know how to go on.
 */
export class Dialogue {
  readonly commentary: Commentary;
  private readonly _context: ScreenContext;
  private readonly _solution: Solution;
  private readonly _panel: InteractivePanel;
  private readonly _isInteractive: boolean;
  private readonly _setComment: (comment: Markup) => void;
  /** Writes the comment that is in sight. */
  private _write: (() => Markup) | undefined;
  private _tellsOfPass = false;

  constructor(context: ScreenContext, solution: Solution, setComment: (comment: Markup) => void) {
    const { view, attempt } = context;
    const renderer = new MoveListRenderer({ ...view.moveList.getOptions(), useFigurineNotation: true });
    this.commentary = new Commentary(solution, renderer);
    this._context = context;
    this._solution = solution;
    this._panel = view.interactive;
    this._isInteractive = Boolean(attempt.record.interactive);
    this._setComment = setComment;
  }

  /** Call this before the user's first move. */
  begin(): void {
    const { start, openingMove } = this._solution;
    if (this._isInteractive) {
      const original = this.commentary.original(start);
      const marked = openingMove ? original : original.prev;
      this._yourMove(hasNag(original, NO_COMMENT) ? undefined : marked, () => this.commentary.introduction());
    } else if (this.commentary.preface()) {
      this._panel.show();
      this._comment(() => html`${this.commentary.preface()}`);
    }
  }

  /** Call this when the user has tried a move. */
  tried(): void {
    if (this._tellsOfPass) this._panel.show(false);
    this._tellsOfPass = false;
  }

  /** Call this when the user has tried a move while the problem waits for "Next". */
  remindOfPause(): void {
    this._panel.setStatus(translate('Click next or spacebar to continue.'));
  }

  /** Shows the comment on the user's move, and waits for "Next" before the opponent replies. */
  pauseAfter(move: Move): void {
    this._commentOn(move, () => this.commentary.withLines(move));
    this._waitForNext(translate('Next to continue...'));
  }

  /** Asks the user to answer a move. With `branches`, its variations are still to be solved, and not shown. */
  askAfter(move: Move, branches = false): void {
    const { commentary } = this;
    if (this._isInteractive) {
      this._yourMove(commentary.original(move), () => (branches ? commentary.comment(move) : commentary.inFull(move)));
      return;
    }
    this._tellsOfPass = Boolean(move.emptyMove);
    this._panel.reset();
    this._panel.show(this._tellsOfPass);
    if (this._tellsOfPass) this._panel.setStatus(translate('Skipped opponent move, play your next move...'));
  }

  /** Waits for "Next" at the end of a line, before the opponent's next reply. */
  pauseBeforeNextLine(last: Move | undefined): void {
    if (this._isInteractive && last) this._commentOn(last, () => this.commentary.atLineEnd(last));
    else this._comment(() => html``);
    this._waitForNext(translate('Next for another line...'));
  }

  /** Says that the user has to take back a move. `head` is this move in the solution, if it is there. */
  refuse(head: Move | undefined): void {
    this._panel.setStatus(translate('Not the expected move.'));
    this._comment(() => this.commentary.refutation(head));
    this._panel.showButtons({ retry: true, solution: false });
  }

  /** Says that the problem is solved. */
  finish(last: Move | undefined): void {
    if (!this._isInteractive) return;
    this._panel.setStatus(translate('Well done!'));
    this._comment(() => html`${last && this.commentary.withLines(last)}`);
  }

  /** Asks the user to move. `marked` is the author's move whose arrows and squares belong to the position. */
  private _yourMove(marked: Move | undefined, write: () => Markup): void {
    if (marked) this._context.view.board.drawMoveAnnotations(marked);
    this._panel.show();
    this._panel.setStatus(translate('Your move'));
    this._panel.showButtons({ next: false, retry: false, solution: true });
    this._comment(write);
  }

  private _waitForNext(status: string): void {
    this._panel.show();
    this._panel.setStatus(status);
    this._panel.showButtons({ next: true, solution: false }); // the next move is the opponent's
  }

  private _commentOn(move: Move, write: () => Markup): void {
    this._context.view.board.drawMoveAnnotations(this.commentary.original(move));
    this._comment(write);
  }

  /** Shows a comment. If the markdown parser hasn't loaded yet, writes the comment again when it has. */
  private _comment(write: () => Markup): void {
    const { attempt } = this._context;
    const comment = write();
    this._write = write;
    this._setComment(comment);
    if (!String(comment).includes('ov-comment-unformatted')) return;
    void markdownArrived.then(() => {
      if (write === this._write && attempt.isReady && !attempt.isGivenUp) this._setComment(write());
    });
  }
}

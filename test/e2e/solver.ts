import type { Page } from 'playwright';
import { playMove, sees } from './journey.ts';

/**
 * A user who solves problems as White, on one of the two problem screens. Both are in the page, so selectors need the
 * screen's tag.
 */
export class Solver {
  private readonly _page: Page;
  private readonly _kind: 'tactics' | 'endgames';
  private readonly _tag: 'chess-tactics' | 'chess-endgames';

  constructor(page: Page, kind: 'tactics' | 'endgames') {
    this._page = page;
    this._kind = kind;
    this._tag = `chess-${kind}`;
  }

  /** Goes from the home view to the first problem. */
  async start(): Promise<void> {
    await this._page.tap(`.ov-mobile-${this._kind}-launch`);
    await this._page.getByRole('button', { name: 'Start', exact: true }).tap();
  }

  /** Waits until it is the solver's turn and the board's animations have ended. */
  async ready(): Promise<void> {
    await this._page.waitForFunction((tag) => {
      const screen = document.querySelector(`${tag}:defined`) as HTMLElementTagNameMap[typeof tag] | null;
      return screen?.isProblemActive() && screen.board.toFen().includes(' w ');
    }, this._tag);
    await this._page.evaluate(
      (tag) => new Promise<void>((done) => document.querySelector(tag)?.board.doAfterLastAnim(done, 10)),
      this._tag,
    );
  }

  play(move: string): Promise<void> {
    return playMove(this._page, this._tag, move);
  }

  seesResult(text: string | RegExp): Promise<void> {
    return sees(this._page, `${this._tag} problem-result`, text);
  }

  /** Shows the solution of a failed problem. This also brings the problem's details. */
  showSolution(): Promise<void> {
    return this._page.tap(`.ov-${this._kind}-solution-button`);
  }

  /** Goes to the page of details. */
  openDetails(): Promise<void> {
    return this._page.tap(`${this._tag} [data-button-name=info]`);
  }

  /** Waits for the session's count on the page of details: "3/5". */
  seesSession(rightOfAll: string): Promise<void> {
    return sees(this._page, `${this._tag} .ov-session-summary-correct-done`, rightOfAll);
  }

  seesMoves(text: string | RegExp): Promise<void> {
    return sees(this._page, `${this._tag} .ov-move-list-container`, text);
  }
}

/** White mates in two: b3g8, then h6f7. The knight's check h6f7 at once wins too, but later. */
export const SMOTHERED = {
  position: '3r2k1/pp4pp/7N/8/8/1Q6/3q1PPP/6K1 b - - 0 31',
  prevmove: 'g8h8',
  moves: 'b3g8 d8g8 h6f7',
  pgn: '31... Kh8 32. Qg8+ ( { EVAL:mate_4 DEPTH:18 } 32. Nf7+ Kg8 ) 32... Rxg8 33. Nf7#',
};

/** An endgame: Rh1 mates with the next move, Rb1 a move later, and Rg1 only keeps the win. */
export const ROOK = { position: '7k/8/5K2/8/8/8/8/R7 b - - 0 1', prevmove: 'h8g8', moves: 2, rating: 1500 };

import type { GameLoader } from '../../src/analysis/masters/game-loader.ts';
import type { GuessContext } from '../../src/analysis/masters/guess-context.ts';
import type { GuessTheMove } from '../../src/analysis/masters/guess-the-move.ts';
import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import type { BookMoveList } from '../../src/books/moves/book-move-list.ts';
import type { BookViewer } from '../../src/books/reader/book-viewer.ts';
import type { Bookmarks } from '../../src/books/reader/bookmark.ts';
import type { Dice } from '../../src/chess/test-games.ts';
import type { WebSocketClient } from '../../src/foundation/net/socket.ts';
import { HOUR } from '../../src/foundation/time/units.ts';
import type { ChessTactics } from '../../src/problems/chess-tactics.ts';
import { playMove, press } from '../../test/e2e/journey.ts';
import { Solver } from '../../test/e2e/solver.ts';
import { Phone } from './phone.ts';

/** The last places of the book can't be scrolled to the top. */
const MAX_PLACES_IN_SIGHT = 8;

/**
 * A device on which somebody reads, studies and trains a book. Each title and paragraph of the book begins with its own
 * mark, such as "§7.".
 */
export class ReaderPhone extends Phone {
  private get _viewer() {
    return this.page.locator('book-viewer');
  }

  async ready(): Promise<void> {
    await this.page.waitForSelector('book-viewer .chaptertitle', { state: 'attached' });
    // A busy page hears late what time it is, and would date its places back. It hears it again when it reconnects.
    await this.cut(() => 0);
    await this._settle();
  }

  override async reload(): Promise<string> {
    const event = await super.reload();
    await this.ready();
    return event;
  }

  /** Goes to a book without loading the page again, as by "Back". */
  async open(bookId: number, title: string): Promise<void> {
    await this.page.evaluate((id) => {
      history.pushState(null, '', `/chess-books/book/read/${id}`);
      dispatchEvent(new PopStateEvent('popstate'));
    }, bookId);
    await this._viewer.locator('.booktitle', { hasText: title }).waitFor({ state: 'attached' });
    await this.pause();
  }

  /** Waits until the service has answered all that the device has sent. */
  private async _settle(): Promise<void> {
    await this._viewer.evaluate(async (viewer) => {
      const { _socket: socket } = viewer as unknown as { _socket: WebSocketClient };
      const options = { whenLost: () => true }; // otherwise this would wait for ever if the connection is lost
      await socket.sendQueuedPromise({ bookId: 1 }, 'get-book-info', 0, undefined, undefined, options);
    });
  }

  /** Lets time pass on the device, in ms of its own clock. */
  private async _wait(ms: number): Promise<void> {
    await this.page.evaluate((time) => new Promise((done) => setTimeout(done, time)), ms);
  }

  /** The texts and bold words of the book, and the mark of the first place in sight. */
  look() {
    return this._viewer.evaluate((viewer: BookViewer) => {
      viewer.completeText();
      const text = viewer.querySelector('.ov-book-render') as Element;
      const texts = [...text.querySelectorAll('.page p, .page [class$=title]')]
        .filter((line) => !line.closest('book-move-list'))
        .flatMap(({ textContent }) => textContent || []);
      const weight = (element: Element | null) => Number(element && getComputedStyle(element).fontWeight);
      const bold = [...text.querySelectorAll('.page p *')]
        .filter((part) => weight(part) > weight(part.parentElement) && !part.closest('book-move-list'))
        .map(({ textContent }) => textContent);
      const { top } = text.getBoundingClientRect();
      const places = [...text.querySelectorAll<HTMLElement>('[data-memory-index]')];
      // A new chapter begins with an empty paragraph, which has no height.
      const first = places.find((place) => place.offsetHeight > 0 && place.getBoundingClientRect().top >= top - 1);
      return { place: first?.textContent.match(/§\w+/)?.[0], texts, bold };
    });
  }

  /** The problems and games that the reader has come near, with their moves. */
  readGames() {
    return this._viewer.evaluate((viewer) =>
      [...viewer.querySelectorAll<BookMoveList>('.ov-book-render book-move-list.ov-lazy-loaded')].map((list) => ({
        id: list.getUuid() ?? '',
        pgn: list.toPGN(),
        isFlipped: list.querySelector<ChessBoard>('chess-board')?.isFlipped() ?? false,
      })),
    );
  }

  /** Waits until the reader's place is stored. Returns what the device shows. */
  async pause() {
    await this._wait(2500);
    // The text goes on scrolling while games above the place are drawn.
    await this.page.waitForFunction(() => {
      const viewer = document.querySelector<BookViewer>('book-viewer') as unknown as { _isScrolling: boolean };
      return !viewer._isScrolling;
    });
    await this._settle();
    return this.look();
  }

  /**
   * Scrolls to a random place. If there are others, leaves out the last one, which the device wouldn't send again. Returns
   * its mark.
   */
  scroll(dice: Dice): Promise<string | undefined> {
    return this._viewer.evaluate(
      (viewer: BookViewer, [chance, rest]) => {
        viewer.completeText();
        const { saved } = (viewer as unknown as { _bookmarks: Bookmarks })._bookmarks;
        const places = [...viewer.querySelectorAll<HTMLElement>('[data-memory-index]')]
          .slice(1, -rest)
          .filter(({ textContent }) => textContent.includes('§'));
        const others = places.filter(({ dataset }) => Number(dataset.memoryIndex) !== saved?.index);
        const place = others[chance % others.length] ?? places[0];
        place?.dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
        place?.scrollIntoView();
        return place?.textContent.match(/§\w+/)?.[0];
      },
      [dice(1000), MAX_PLACES_IN_SIGHT] as const,
    );
  }

  /** Scrolls without a connection. The app ends, and starts again before the service knows the place. */
  async scrollOffline(dice: Dice): Promise<string | undefined> {
    await this.cut(() => 1, 3600);
    const place = await this.scroll(dice);
    await this._wait(2500);
    await super.reload();
    await this.cut(() => 0);
    await this.ready();
    return place;
  }

  /** Opens the study mode and turns some pages, with "Next" or "Prev". Returns the mark of the last one. */
  async study(turns: readonly string[]): Promise<string | undefined> {
    await press(this.page, 'Study: Start studying book');
    await this._settle();
    for (const turn of turns) await press(this.page, `Study ${turn}`);
    await this._wait(1500);
    await this._settle();
    const page = await this.page.locator('.ov-learn-flow-output').textContent();
    await this._back();
    return page?.match(/§\w+/)?.[0];
  }

  /**
   * Solves the next problem: a rook mates on the last rank. Then adds a comment if one is given. Returns the file of the
   * rook.
   */
  async solve(comment?: string): Promise<string | undefined> {
    await press(this.page, 'Train: Start training book');
    const findRook = () => {
      const screen = document.querySelector<ChessTactics>('chess-tactics:not(.ov-problem-study-view)');
      const [, before] = (screen?.isProblemActive() && /(\d?)R\dK w/.exec(screen.board.toFen())) || [];
      return before === undefined ? undefined : 'abcde'.charAt(Number(before));
    };
    const file = await (await this.page.waitForFunction(findRook)).jsonValue();
    await new Solver(this.page, 'tactics').ready();
    await playMove(this.page, 'chess-tactics .ov-chess-problems-board', `${file}1${file}8`);
    await this.page.waitForSelector('chess-tactics .ov-correct');
    if (comment) {
      await this.page.tap('chess-tactics .ov-problem-comments-collapsible .ov-collapsible-expand-collapse-button');
      await press(this.page, 'Add new comment');
      await this.page.keyboard.insertText(comment);
      await press(this.page, 'Submit');
    }
    await this._back();
    return file;
  }

  /** Guesses the next move of a master's game. Returns the game's id, and how many guesses the device then shows. */
  async guess() {
    await this._viewer.evaluate((viewer: BookViewer) => viewer.completeText());
    const game = this._viewer.locator('.chessgame[gtm=true]').first();
    await game.evaluate((element) => element.scrollIntoView()); // its buttons appear only then
    await this.page.evaluate(() => {
      const trainer = document.querySelector('chess-books guess-the-move') as { _loader?: GameLoader } | null;
      if (trainer?._loader) trainer._loader.game = undefined; // the last game, which stays until the next one is requested
    });
    await game.getByRole('button', { name: 'Play' }).tap();
    const look = async () => {
      const shown = await this.page.waitForFunction(() => {
        const trainer = document.querySelector<GuessTheMove>(
          '.ov-guess-the-move-container:has(.ov-clock-ticking) guess-the-move',
        );
        const { _loader, _context } = (trainer ?? {}) as { _loader?: GameLoader; _context?: GuessContext };
        const next = _loader?.game?.solution.next.toLALG();
        return next && { id: trainer?.playGMData?.playgm_id ?? 0, next, guesses: _context?.statistics.guesses };
      });
      return shown.jsonValue() as Promise<{ id: number; next: string; guesses: number }>;
    };
    const { next } = await look();
    await playMove(this.page, 'chess-books guess-the-move', next);
    const shown = await look();
    await this._back();
    return shown;
  }

  private async _back(): Promise<void> {
    await this.page.goBack();
    await this.page.waitForSelector('.ov-book-view-read');
    await this._wait(500); // the buttons ignore the second half of a double tap
  }

  /** Lies about for an hour, and is then looked at again until it shows where the reader has gone on elsewhere. */
  async rest(): Promise<string> {
    await this.page.evaluate((absence) => {
      const turn = (hidden: boolean) => {
        Object.defineProperty(document, 'hidden', { configurable: true, value: hidden });
        document.dispatchEvent(new Event('visibilitychange'));
      };
      const { Date: PresentDate } = window;
      const earlier = () => PresentDate.now() - absence;
      window.Date = new Proxy(PresentDate, {
        get: (_, name) => (name === 'now' ? earlier : Reflect.get(PresentDate, name)),
      });
      turn(true);
      window.Date = PresentDate;
      turn(false);
    }, HOUR);
    await this.pause();
    return 'rest for an hour';
  }
}

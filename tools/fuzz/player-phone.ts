import type { Page } from 'playwright';
import { expect, vi } from 'vitest';
import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import type { FenBoard } from '../../src/board/view/fen-board.ts';
import type { ClockElement } from '../../src/chess/clock-element.ts';
import { type Dice, oneOf } from '../../src/chess/test-games.ts';
import type { PlayingBoard } from '../../src/playing/board/playing-board.ts';
import type { ChatPanel } from '../../src/playing/chat/chat-panel.ts';
import { readSeats } from '../../src/playing/game/test-seats.ts';
import type { PlayingUI } from '../../src/playing/playing-ui.ts';
import type { DialogElement } from '../../src/ui/notices/dialog.ts';
import { goTo } from '../../test/e2e/journey.ts';
import { PATIENCE_MS, Phone } from './phone.ts';

const BUTTONS = [
  '.ov-board-action-abort',
  '.ov-board-action-draw',
  '.ov-board-action-resign',
  '.ov-newgame-button',
  '.ov-rematch-button',
];

/** The buttons below a draw offer, and below the question what to do about a missing opponent. */
const ANSWERS = 'notify-panel:not(.ov-notify-hide) ov-button, .ov-abandoned-game-dialog ov-button';

/** What the page of a `PlayerPhone` can call. */
interface Helpers {
  hearLine(line: string): void;
  readSeats: typeof readSeats;
}

/** A line in a chat. `gameId` is undefined for private messages. */
export interface ShownLine {
  chat: number;
  gameId: string | undefined;
  sender: string | undefined;
  text: string;
}

/** What a device shows of a game. Times are in seconds. */
export type View = Awaited<ReturnType<PlayerPhone['look']>>;

/** A device on which somebody plays online. What the user does returns a description, or undefined if it can't be done. */
export class PlayerPhone extends Phone {
  get user(): string {
    return this.name.replace(/ .*/, '');
  }

  look() {
    return this.page.evaluate((buttons) => {
      const board = document.querySelector('playing-board') as PlayingBoard;
      const game = (document.querySelector('playing-ui') as PlayingUI).getPlaying()?.getActiveGame();
      const clock = (place: string) => {
        const element = board.querySelector<ClockElement>(`${place} ov-clock`);
        return element && { time: (element.getTimeLeft() ?? 0) / 1000, runs: element.matches('.ov-clock-ticking') };
      };
      const squares = board.querySelector('chess-board') as ChessBoard;
      squares.settle();
      const men = Array.from({ length: 64 }, (_, i) => squares.getDisplayPieceAt(i % 8, 7 - (i >> 3))?.piece);
      return {
        /** As in `readGames`. */
        men: men.map((man) => man?.getFenLetter() ?? '.').join(''),
        /** Undefined while the board still shows the last game. */
        gameId: game?.isStarted() ? game.getGameId() : undefined,
        isOver: game?.isGameOver(),
        moves: board.hasGameLoaded() && board.getMovesAsLalg().join(' '),
        position: board.hasGameLoaded() && board.getEndFen(),
        result: board.hasGameLoaded() ? board.getPGNGame().result : '*',
        white: clock('.ov-playing-white-clock-name'),
        black: clock('.ov-playing-black-clock-name'),
        /** The time after which the user may end the game of an opponent who is away. */
        countdown: clock('ov-chat')?.time,
        buttons: buttons.filter((button) => document.querySelector(button)?.checkVisibility()),
        offers: document.querySelectorAll('notify-panel:not(.ov-notify-hide)').length,
        seats: (window as unknown as Helpers).readSeats(board),
        /** When the device has shown this, in ms. */
        seenAt: Date.now(),
      };
    }, BUTTONS);
  }

  /** Waits for a reply of the service. Until the connection is back, this repeats the request. */
  async exchange(): Promise<void> {
    await this.page.evaluate(async () => {
      const xmpp = (document.querySelector('playing-ui') as PlayingUI).getPlaying()?.getXMPP();
      const ping = { name: 'ping', attributes: { xmlns: 'urn:xmpp:ping' } };
      await new Promise((done) => xmpp?.ask({ jid: 'localhost' }, 'get', ping, { isRepeated: true, onResult: done }));
    });
  }

  /** Returns the game, the number of the half-move, and the move. */
  async move(dice: Dice): Promise<string | undefined> {
    return this.page.evaluate((number) => {
      const game = (document.querySelector('playing-ui') as PlayingUI).getPlaying()?.getActiveGame();
      const board = document.querySelector('playing-board chess-board') as ChessBoard;
      const state = board.getBoardState();
      if (!game || game.isGameOver() || state.toMove !== game.getOurColour()) return undefined;
      const moves = state.getCandidateMoves();
      const move = moves[number % moves.length];
      if (!move || !board.playMoveWithEventFiring(move, true)) return undefined;
      return `${game.getGameId()} ${state.plyNumber} ${move.toLALG()}`;
    }, dice(1000));
  }

  async offerDraw(): Promise<string> {
    await this.page.evaluate(() => (document.querySelector('playing-board') as PlayingBoard).sendDraw());
    return 'offer a draw';
  }

  async resign(): Promise<void> {
    await this.page.evaluate(() => (document.querySelector('playing-board') as PlayingBoard).sendResign());
  }

  /**
   * Writes to the opponent: in the game's chat, or a private message. Sends what has come back once more. The description
   * ends with the game's id.
   */
  async say(text: string, isPrivate: boolean): Promise<string | undefined> {
    return this.page.evaluate(
      ([text, isPrivate]) => {
        const playing = (document.querySelector('playing-ui') as PlayingUI).getPlaying();
        const game = playing?.getActiveGame();
        const opponent = game?.getOpponentName();
        if (!playing || !game || !opponent) return undefined;
        const { startPrivateChat } = customElements.get('ov-chat') as typeof ChatPanel;
        const started = isPrivate ? startPrivateChat(playing.getXMPP(), opponent) : undefined;
        const field = (started?.chat ?? playing.getPlayingBoard().getChat()).querySelector('input') as HTMLInputElement;
        const line = `${field.value} ${text}`;
        field.value = line;
        field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
        started?.privChatDialog.putAway();
        return `say ${line.trim()} in ${isPrivate ? 'private' : game.getGameId()}`;
      },
      [text, isPrivate] as const,
    );
  }

  /** What stands in the text fields of the chats, and in the notes on the game. */
  readTexts() {
    return this.page.evaluate(() => ({
      unsent: [...document.querySelectorAll<HTMLInputElement>('ov-chat input')].map(({ value }) => value).join(' '),
      notes: document.querySelector<HTMLTextAreaElement>('playing-notes textarea')?.value ?? '',
    }));
  }

  /** All lines that the chats show, each with the game under whose heading it stands. */
  readLines(): Promise<ShownLine[]> {
    return this.page.evaluate(() =>
      [...document.querySelectorAll<ChatPanel>('ov-chat')].flatMap((panel, chat) => {
        let gameId: string | undefined;
        return [...panel.getMessagesContainer().children].flatMap((entry) => {
          gameId = entry.querySelector<HTMLElement>('.ov-game-link')?.dataset.gameId ?? gameId;
          const text = entry.querySelector('.ov-chat-message-text')?.textContent;
          const sender = entry.querySelector<HTMLElement>('.ov-chat-username')?.dataset.playingUsername;
          return text === undefined ? [] : { chat, gameId, sender, text };
        });
      }),
    );
  }

  /** The points that the user has got in a game, from the list of games with the opponent. Undefined if it isn't there. */
  readPoints(gameId: string): Promise<string | undefined> {
    const cell = `playing-opponent-history [data-gameid="${gameId}"]`;
    return this.page.evaluate((selector) => document.querySelector(selector)?.textContent, cell);
  }

  /** The small boards of all running games: the id of each game, and its men as in a FEN, with a dot for an empty square. */
  readGames(): Promise<string[]> {
    return this.page.evaluate(() =>
      [...document.querySelectorAll<HTMLElement>('playing-our-games-panel [data-game-id]')].map((view) => {
        const board = view.querySelector('fen-board') as FenBoard;
        const men = Array.from({ length: 64 }, (_, i) => board.getDisplayPieceAt(i % 8, 7 - (i >> 3))?.piece);
        return `${view.dataset.gameId} ${men.map((man) => man?.getFenLetter() ?? '.').join('')}`;
      }),
    );
  }

  /** Adds a line to the notes on the game. */
  note(text: string): Promise<string | undefined> {
    return this.page.evaluate((line) => {
      const field = document.querySelector<HTMLTextAreaElement>('playing-notes textarea');
      if (!field || field.readOnly) return undefined;
      field.setRangeText(`${line}\n`, field.value.length, field.value.length, 'end');
      field.dispatchEvent(new Event('input'));
      return `note ${line}`;
    }, text);
  }

  /** Opens a game by a link. */
  async visit(gameId: string): Promise<string> {
    await goTo(this.page, `/play-chess-online/game/${gameId}`);
    const isOpen = async () => expect(await this.look()).toMatchObject({ gameId, moves: expect.any(String) });
    await vi.waitFor(isOpen, PATIENCE_MS);
    return `visit ${gameId}`;
  }

  /** Accepts the challenge that the phone shows, also if that needs more than one tap. Rejects unless `plays` resolves. */
  async accept(plays: () => Promise<void>): Promise<void> {
    const button = this.page.getByRole('button', { name: 'Accept', exact: true });
    let state = 'no challenge was shown';
    const begin = async () => {
      if (await button.isVisible()) {
        const accepted = button.tap({ timeout: PATIENCE_MS }).then(() => 'accepted the challenge');
        state = await accepted.catch((error: Error) => error.message); // says what covers the button
      }
      await plays().catch((error: Error) => {
        error.message += ` (${state})`;
        throw error;
      });
    };
    await vi.waitFor(begin, { timeout: 2 * PATIENCE_MS, interval: 4000 });
  }

  /** Gives a page what its simulated user needs. `hear` is called with each line that others have written. */
  static async prepare(page: Page, hear: (line: string) => void): Promise<void> {
    await page.exposeFunction('hearLine', hear);
    await page.addInitScript({ content: `readSeats = ${readSeats}` });
    await page.addInitScript(() => {
      new MutationObserver((changes) => {
        const { hearLine } = window as unknown as Helpers;
        for (const entry of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
          const isHeard = entry instanceof Element && entry.querySelector('.ov-chat-username-other');
          if (isHeard) hearLine(entry.textContent ?? '');
        }
      }).observe(document, { childList: true, subtree: true });
    });
  }

  /** Presses one of the buttons below a question, if there is one. */
  async answer(dice: Dice): Promise<string | undefined> {
    await this.page.evaluate(() => {
      for (const chat of document.querySelectorAll<DialogElement>('.ov-private-chat-dialog')) chat.putAway();
    });
    const buttons = await this.page.locator(ANSWERS).all();
    if (buttons.length === 0) return undefined;
    const button = oneOf(buttons, dice);
    const press = async () => {
      const name = await button.innerText();
      await button.tap();
      return name;
    };
    return press().catch(() => undefined); // the question was withdrawn meanwhile
  }

  /** Waits until the game is back. */
  override async reload(): Promise<string> {
    const event = await super.reload();
    await this.page.waitForFunction(() => document.querySelector<PlayingBoard>('playing-board')?.hasGameLoaded());
    return event;
  }
}

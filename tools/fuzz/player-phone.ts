import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import type { ClockElement } from '../../src/chess/clock-element.ts';
import { type Dice, oneOf } from '../../src/chess/test-games.ts';
import type { PlayingBoard } from '../../src/playing/board/playing-board.ts';
import type { PlayingUI } from '../../src/playing/playing-ui.ts';
import { playMove } from '../../test/e2e/journey.ts';
import { Phone } from './phone.ts';

const BUTTONS = [
  '.ov-board-action-abort',
  '.ov-board-action-draw',
  '.ov-board-action-resign',
  '.ov-newgame-button',
  '.ov-rematch-button',
];

/** A device on which somebody plays online. What the user does returns a description, or undefined if it can't be done. */
export class PlayerPhone extends Phone {
  /** What the device shows of its game. */
  look() {
    return this.page.evaluate((buttons) => {
      const board = document.querySelector('playing-board') as PlayingBoard;
      return {
        isOver: (document.querySelector('playing-ui') as PlayingUI).getPlaying()?.getActiveGame()?.isGameOver(),
        moves: board.hasGameLoaded() && board.getMovesAsLalg().join(' '),
        result: board.querySelector('.ov-playing-end strong')?.textContent,
        clocks: [...board.querySelectorAll<ClockElement>('ov-clock')].map((clock) => clock.getTimeLeft()).sort(),
        buttons: buttons.filter((button) => document.querySelector(button)?.checkVisibility()),
        questions: [...document.querySelectorAll('notify-panel')].map(({ textContent }) => textContent),
      };
    }, BUTTONS);
  }

  async move(dice: Dice): Promise<string | undefined> {
    const moves = await this.page.evaluate(() => {
      const game = (document.querySelector('playing-ui') as PlayingUI).getPlaying()?.getActiveGame();
      const state = (document.querySelector('playing-board chess-board') as ChessBoard).getBoardState();
      return state.toMove === game?.getOurColour() ? state.getCandidateMoves().map((move) => move.toLALG()) : [];
    });
    const simple = moves.map((move) => move.replace('x', '')).filter(({ length }) => length === 4); // no promotions
    if (simple.length === 0) return undefined;
    const move = oneOf(simple, dice);
    await playMove(this.page, 'playing-board', move);
    return move;
  }

  async offerDraw(): Promise<string> {
    await this.page.evaluate(() => (document.querySelector('playing-board') as PlayingBoard).sendDraw());
    return 'offer a draw';
  }

  async resign(): Promise<void> {
    await this.page.evaluate(() => (document.querySelector('playing-board') as PlayingBoard).sendResign());
  }

  /** Answers an offer of the opponent. */
  async answer(dice: Dice): Promise<string | undefined> {
    const name = oneOf(['Accept', 'Reject', 'Reject'], dice);
    const button = this.page.locator('notify-panel').getByRole('button', { name });
    if ((await button.count()) === 0) return undefined;
    await button.first().tap();
    return name;
  }

  override async reload(): Promise<string> {
    const event = await super.reload();
    await this.page.waitForFunction(() => document.querySelector<PlayingBoard>('playing-board')?.hasGameLoaded());
    return event;
  }
}

/*
 * Controls the parts of the top bar that guessing needs. Buttons and counter are searched in the
 * whole document at each call, and a call does nothing if its element isn't there, so the bar
 * keeps no references that could go stale.
 */
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { TrainingBar } from '../../problems/screen/training-bar.ts';
import type { ButtonElement } from '../../ui/controls/button.ts';

/** The selectors of the bar's buttons. */
export const BAR_BUTTONS = {
  next: '.ov-mobile-gtm-next-move',
  skip: '.ov-mobile-gtm-skip-opening-button',
  select: '.ov-mobile-gtm-select-game-button',
};
type GuessButton = keyof typeof BAR_BUTTONS;

/** The parts of the app's top bar for guessing: clock, move counter, spinner and buttons. */
export class GuessBar extends TrainingBar {
  constructor(socket: Pick<WebSocketClient, 'isAnswering'>) {
    super({ typeName: 'gtm', id: 'gtm' }, socket);
  }

  show(button: GuessButton, on: boolean): void {
    this._button(button)?.classList.toggle('ov-hidden', !on);
  }

  enableNext(on: boolean): void {
    const next = this._button('next');
    if (next) next.disabled = !on;
  }

  /**
   * Without a button this is false, since `undefined` isn't equal to `false`.
   */
  get isNextEnabled(): boolean {
    return this._button('next')?.disabled === false;
  }

  /**
   * The number is capped at the game's length: move 4 of 3 is shown as "3/3".
   */
  showMoveNumber(moveNumber: number, gameLength: number): void {
    this._count(`${Math.min(moveNumber, gameLength)}/${gameLength}`);
  }

  hideMoveNumber(): void {
    this._count('');
  }

  private _count(text: string): void {
    const counter = document.querySelector('.ov-gtm-move-counter');
    if (counter) counter.textContent = text;
  }

  /**
   * Null while the bar isn't in the document; callers must allow for that.
   */
  private _button(button: GuessButton): ButtonElement | null {
    return document.querySelector<ButtonElement>(BAR_BUTTONS[button]);
  }
}

import { fill, html } from '../../foundation/markup.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { solvingChanged } from '../notices/solving-state.ts';
import { outcomeClass } from '../panels/outcome.ts';

const BODY_CLASS = 'ov-distraction-free';

/**
 * Distraction-free solving, with only the board in sight. The result is a single sign, the solution shows on request.
 */
export class DistractionFree {
  isOn = false;
  private readonly _board: Element;
  private readonly _result: Element;
  private _size = '';
  private _notice = '';

  constructor(board: Element, result: Element) {
    this._board = board;
    this._result = result;
  }

  /** Whether the rest of the screen is hidden now. */
  get isBare(): boolean {
    return document.body.classList.contains(BODY_CLASS);
  }

  turn(on: boolean): void {
    this.isOn = on;
    this._setBare(on);
  }

  /** Shows the rest of the screen again, for a look at the solution. */
  suspend(): void {
    this._setBare(false);
  }

  /** Hides the rest of the screen again, if distraction-free solving is on. */
  resume(): void {
    if (this.isOn) this._setBare(true);
  }

  private _setBare(on: boolean): void {
    document.body.classList.toggle(BODY_CLASS, on);
    solvingChanged();
  }

  setBoardSize(size = 'maximum'): void {
    const { classList } = this._board;
    classList.remove(`ov-board-distraction-free-${this._size}`);
    classList.add('ov-board-scaled');
    this._size = size.replace(/\s/g, '');
    if (this._size !== 'maximum') classList.add(`ov-board-distraction-free-${this._size}`);
  }

  /** `change` is the change of the user's rating. */
  showResult(correct: boolean, change = 0): void {
    if (!this.isOn) return;
    const tone = `${outcomeClass(correct, change)}-text`;
    fill(this._result, html`<span translate="no" class="material-icons ${tone}">${correct ? 'check' : 'close'}</span>`);
  }

  /** Shows the text of the result line as a notice, until `clearResult` is called. */
  announce(text: string, offer?: Parameters<typeof snackbar.showSnackBar>[1]): void {
    if (!this.isOn) return;
    this._notice = text;
    snackbar.showSnackBar(text, offer);
  }

  clearResult(): void {
    this._result.replaceChildren();
    snackbar.hide(this._notice);
  }
}

import { type Colour, Piece } from '../../../chess/piece.ts';
import { translate, translateSub } from '../../../foundation/i18n/translate.ts';
import type { CircularProgressElement } from '../../../ui/controls/progress.ts';

const ANALYSIS = '.ov-analysis-status, .ov-analysis-controls, .ov-analysis-lines-out';
const TURN = '.ov-engine-playcomp-turn';
const SCORE = '.ov-engine-eval';

/** Replaces lines and controls while the user plays the computer. Shows whose turn it is, and the score. */
export class PlayOutput {
  private readonly _panel: Element;
  private _hasThought = false;

  constructor(panel: Element) {
    this._panel = panel;
  }

  open(colour: Colour): void {
    this._hasThought = false;
    this._swap(true);
    this._write(TURN, translateSub('Move as {COLOUR_TO_MOVE}', { COLOUR_TO_MOVE: Piece.colourToText(colour) }), true);
    this._write(SCORE, '');
  }

  close(): void {
    this._swap(false);
    this._progress.close();
  }

  /** `reason` says why the computer can't think yet. */
  showThinking(reason?: string): void {
    this._hasThought = true;
    this._write(TURN, reason ?? translate('The computer is thinking'), Boolean(reason));
    this._progress.open();
  }

  /** Shows that it is the user's turn, or how the game has ended. */
  showTurn(end?: string): void {
    this._progress.close();
    if (this._hasThought || end) this._write(TURN, end ?? translate('Your move'), Boolean(end));
  }

  showScore(score: string, depth = 0): void {
    this._write(SCORE, translateSub('{ENGINE_SCORE} D{ENGINE_DEPTH}', { ENGINE_SCORE: score, ENGINE_DEPTH: depth }));
  }

  private get _progress(): CircularProgressElement {
    return this._panel.querySelector('.ov-engine-playcomp-thinking') as CircularProgressElement;
  }

  private _swap(isPlaying: boolean): void {
    for (const part of this._panel.querySelectorAll(ANALYSIS)) part.classList.toggle('ov-hidden', isPlaying);
    this._panel.querySelector('.ov-engine-playcomp-out')?.classList.toggle('ov-hidden', !isPlaying);
  }

  /** With `isNews`, screen readers read the text. The board tells them whose turn it is. */
  private _write(selector: string, text: string, isNews = false): void {
    const place = this._panel.querySelector(selector);
    if (!place || place.textContent === text) return; // or a screen reader would say it again
    place.ariaLive = isNews ? 'polite' : 'off';
    place.textContent = text;
  }
}

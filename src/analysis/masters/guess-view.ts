import type { BoardControls } from '../../board/controls/board-controls.ts';
import type { MoveListDisplay } from '../../board/notation/move-list.ts';
import type { ChessBoard } from '../../board/view/chess-board.ts';
import { colon, translate, translateSub } from '../../foundation/i18n/translate.ts';
import { fill, html, htmlToFragment, type Markup } from '../../foundation/markup.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { isInSight } from '../../foundation/page/in-sight.ts';
import type { Collapsible } from '../../ui/controls/collapsible.ts';
import type { AnalysisPanel } from '../panel/analysis-panel.ts';
import { GamePanels } from './game-panels.ts';
import { GuessBar } from './guess-bar.ts';
import type { GtmGameToPlay, ScoredGuess } from './records.ts';
import { guessOutcome, guessRatings } from './result-text.ts';
import type { EvalView } from './verdict-text.ts';

/** How a game is used: for rated or unrated guesses, or for a review. */
export type GuessMode = 'rated' | 'unrated' | 'review';

/** The parts of the screen, and what they show. */
export class GuessView {
  readonly board: ChessBoard;
  readonly moveList: MoveListDisplay;
  readonly controls: BoardControls;
  readonly bar: GuessBar;
  readonly panels: GamePanels;
  private readonly _screen: Element;
  private _names: Pick<GtmGameToPlay, 'white_name' | 'black_name'> = { white_name: '', black_name: '' };

  /** `screen` must contain the layout already. */
  constructor(screen: Element, socket: WebSocketClient) {
    this._screen = screen;
    this.board = this.find('chess-board');
    this.moveList = this.find('move-list');
    this.controls = this.find('board-controls');
    this.bar = new GuessBar(socket);
    this.panels = new GamePanels(screen);
    this.board.setCommentHolder(this.panels.comments);
  }

  find<Found extends Element>(selector: string): Found {
    return this._screen.querySelector(selector) as Found;
  }

  /** Starts the clock for a guess. If the user is elsewhere, it goes on at the return. */
  startClock(): void {
    this.bar.startClock();
    if (!isInSight(this._screen)) this.bar.clock?.pause();
  }

  /** Shows or hides the engine's panel, which is not available during guesses. */
  showEngine(on: boolean): void {
    const panel = this._screen.querySelector<AnalysisPanel>('analysis-panel:defined');
    if (!on) panel?.stop();
    panel?.classList.toggle('ov-hidden', !on);
  }

  showMode(mode: GuessMode): void {
    const texts = {
      rated: translate('Playing Rated'),
      unrated: translate('Playing Unrated'),
      review: translate('Review Mode'),
    };
    const header = html`${translate('Scoring')}${colon()}(${texts[mode]})`;
    this.find<Collapsible>('.ov-gtm-score-info-collapsible').setHeaderContent(header);
  }

  /** Shows or hides the line that names the master's game. */
  showSource(on: boolean): void {
    this.find('.ov-gtm-source-game').classList.toggle('ov-hidden', !on);
  }

  showStatistics(statistics: Markup): void {
    fill(this.find('.ov-gtm-score-info'), statistics);
  }

  /** Shows the names of the players on their sides of the board. */
  showPlayers(names = this._names): void {
    this._names = names;
    const white = html`<div class="ov-gtm-white-player-name">${names.white_name}</div>`;
    const black = html`<div class="ov-gtm-black-player-name">${names.black_name}</div>`;
    const isFlipped = this.board.isFlipped();
    fill(this.find('.ov-gtm-player-top'), isFlipped ? white : black);
    fill(this.find('.ov-gtm-player-bottom'), isFlipped ? black : white);
  }

  /** Shows the start position, without a game. */
  clear(): void {
    this.board.initFromFen(this.moveList.moveList.fen);
    this.showPlayers({ white_name: '', black_name: '' });
    this.bar.hideMoveNumber();
    this.showResult();
    this.toggleMoves(false);
  }

  /** Dims the last result until the next one arrives. */
  awaitResult(isAwaited = true): void {
    this.find('.ov-gtm-result').ariaBusy = String(isAwaited);
  }

  /** Shows how good a guess was. Without a guess, clears the result. */
  showResult(guess?: ScoredGuess, view?: EvalView): void {
    this.awaitResult(false);
    this._write('.ov-gtm-result-outcome', guess && view ? guessOutcome(guess, view) : html``);
    this._write('.ov-gtm-result-rating', guess ? guessRatings(guess) : html``);
    this.find('.ov-gtm-result').scrollTop = 0;
  }

  /** Tells the user before the first guess what to do. */
  askForMove(master: string): void {
    this.showResult();
    const question = translateSub('Which move did {PLAYER} play?', { PLAYER: master });
    fill(this.find('.ov-gtm-result-outcome'), html`<div class="ov-gtm-question">${question}</div>`);
  }

  /** Shows or hides the moves. A phone has room either for them or for the result of a guess. */
  toggleMoves(on?: boolean): void {
    const isOn = this._screen.classList.toggle('ov-gtm-move-list-on', on);
    const button = this.find('.ov-board-action-toggle-score');
    button.ariaPressed = String(!isOn);
    (button.lastChild as Text).data = isOn ? 'score' : 'format_list_numbered'; // the icon's name, in its font
    if (isOn) this.moveList.scrollToMove();
  }

  /** Leaves a text as it is if it would stay the same: a screen reader would read it again. */
  private _write(selector: string, content: Markup): void {
    const place = this.find(selector);
    if (place.textContent !== htmlToFragment(content).textContent) fill(place, content);
  }

  /** Goes to the position after the last move, without animation. */
  toEnd(): void {
    const { board, moveList } = this;
    const list = moveList.moveList;
    if (list.isMoveMainLineEnd(list.getCurrentMove())) return;
    board.doWithSoundsAndAnimsOff(() => moveList.jumpToEnd());
  }
}

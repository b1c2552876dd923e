import type { Side } from '../../../service/xmpp/game.ts';
import type { ClockElement } from '../../chess/clock-element.ts';
import { type Dice, oneOf } from '../../chess/test-games.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { NotifyOptions } from '../notify/notify-panel.ts';
import type { Playing } from '../playing.ts';
import { openScreen } from '../test-table.ts';

/** A phone on which somebody plays at random. */
export class TestDevice {
  readonly name: string;
  readonly playing: Playing;
  /** An offer that waits for an answer. */
  offer: NotifyOptions | undefined;
  /** The moves made here, each with its game and the number of moves before it. */
  readonly made = new Set<string>();
  /** Does nothing in a game that has so many half-moves. */
  sleepsAt = Number.POSITIVE_INFINITY;
  /** When it was connected last. */
  connectedAt = 0;
  isOn = true;
  private readonly _dice: Dice;

  constructor(place: Element, user: { name: string; address: string; websocket: WebSocketClient }, dice: Dice) {
    this.name = user.name;
    this._dice = dice;
    this.playing = openScreen(place, { websocket: user.websocket, username: user.name, boshService: user.address });
    const xmpp = this.playing.getXMPP();
    const connect = xmpp.connect.bind(xmpp);
    xmpp.connect = (name) => this.isOn && connect(name, name);
    this.playing.on('connected', () => {
      this.connectedAt = Date.now();
    });
    this.board.on('gameboard:userMoveMade', ({ move }) => {
      this.made.add(`${this.gameId} ${this.board.getMovesAsLalg().length - 1} ${move.toLALG()}`);
    });
  }

  get board() {
    return this.playing.getPlayingBoard();
  }

  get gameId(): string | undefined {
    return this.playing.getActiveGame()?.getGameId();
  }

  /** Switched off, it loses its connection and stays away. */
  turn(isOn: boolean): void {
    if (isOn === this.isOn) return;
    this.isOn = isOn;
    if (isOn) this.playing.login();
    else this.playing.getXMPP().disconnect();
  }

  /** Whether it shows a game as finished. */
  hasEnded(gameId: string): boolean {
    return this.gameId === gameId && Boolean(this.playing.getActiveGame()?.isGameOver());
  }

  /** Whether it shows the game as the service has it, and waits for nothing. */
  isUpToDate(gameId: string, position: string): boolean {
    const game = this.playing.getActiveGame();
    const isWaiting = !this.playing.isConnected() || !game?.isStarted() || game.getPendingMove();
    return this.gameId === gameId && !isWaiting && this.board.getEndFen() === position;
  }

  /** Milliseconds. */
  timeLeft(side: Side): number {
    const clock = this.board.querySelector<ClockElement>(`.ov-playing-${side}-clock-name ov-clock`);
    return clock?.getTimeLeft() ?? Number.NaN;
  }

  /** Does one of the things that a player can do. */
  act(): void {
    if (!this.isOn || this.board.getMovesAsLalg().length >= this.sleepsAt) return;
    this._answerOffer();
    if (!this.playing.getActiveGame()?.isCurrentlyPlaying()) return;
    const { board } = this;
    const choice = this._dice(60);
    if (choice < 4) board.sendDraw();
    else if (choice < 6) board.sendResign();
    else if (choice < 8) board.sendAbort();
    else this._move();
  }

  private _answerOffer(): void {
    const button = this.offer && oneOf(this.offer.buttons?.slice(0, 2) ?? [], this._dice);
    const close = () => {
      this.offer = undefined;
    };
    button?.action?.({ notifyPanel: { close } as never, button });
  }

  /** Mates if it can. Out of turn, it enters a pre-move now and then. */
  private _move(): void {
    const board = this.board.getBoardComponent();
    const state = board.getBoardState().clone();
    const colour = this.playing.getActiveGame()?.getOurColour();
    if (state.toMove !== colour && this._dice(3) > 0) return;
    Object.assign(state, { toMove: colour });
    const moves = state.getCandidateMoves();
    const mate = moves.find((move) => state.getStateAfterMove(move).isCheckmate());
    const move = mate ?? (moves.length > 0 ? oneOf(moves, this._dice) : undefined);
    const piece = move && board.getDisplayPieceAt(move.fromColumn as number, move.fromRow as number);
    if (piece) board.eventHub.fire('pieceMoved', { move, piece });
  }
}

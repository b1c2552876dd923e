import type { Side } from '../../../service/xmpp/games/game.ts';
import type { ClockElement } from '../../chess/clock-element.ts';
import { type Dice, oneOf } from '../../chess/test-games.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { Playing } from '../playing.ts';
import { openScreen } from '../test-table.ts';

/** A phone or tablet on which a user plays at random. */
export class TestDevice {
  readonly name: string;
  readonly playing: Playing;
  /** The possible answers to a draw offer, while it is shown. */
  offer: (() => void)[] | undefined;
  /** The possible answers to the question what to do without the opponent, while it is shown. */
  question: (() => void)[] | undefined;
  /** The moves made here, each with its game and the number of moves before it. */
  readonly made = new Set<string>();
  /** The last pre-move for each turn, by the game and the number of moves before it. */
  readonly preMoves = new Map<string, string>();
  /** The number of half-moves after which the user does nothing any more. */
  sleepsAt = Number.POSITIVE_INFINITY;
  /** Whether the user resigns now and then. */
  mayResign = true;
  /** When the device last connected. */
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

  /** Switches the device on or off. While it is off, it has no connection. */
  turn(isOn: boolean): void {
    if (isOn === this.isOn) return;
    this.isOn = isOn;
    if (isOn) this.playing.login();
    else this.playing.getXMPP().disconnect();
  }

  /** Whether the device shows that a game has ended. */
  hasEnded(gameId: string): boolean {
    return this.gameId === gameId && Boolean(this.playing.getActiveGame()?.isGameOver());
  }

  /** Whether the device shows the service's position, and isn't waiting for the service. */
  isUpToDate(gameId: string, position: string): boolean {
    const game = this.playing.getActiveGame();
    const isWaiting = !this.playing.isConnected() || !game?.isStarted() || game.getPendingMove();
    return this.gameId === gameId && !isWaiting && this.board.getEndFen() === position;
  }

  /** In ms. */
  timeLeft(side: Side): number {
    const clock = this.board.querySelector<ClockElement>(`.ov-playing-${side}-clock-name ov-clock`);
    return clock?.getTimeLeft() ?? Number.NaN;
  }

  /** The time until the user may end the game without the opponent, in ms. Undefined if the device doesn't show it. */
  get countdown(): number | undefined {
    return this.board.querySelector<ClockElement>('ov-chat ov-clock')?.getTimeLeft();
  }

  /** What the device shows, apart from the clocks. */
  look() {
    const has = (action: string) => !this.board.querySelector(`.ov-board-action-${action}`)?.closest('.ov-hidden');
    return {
      position: this.board.getEndFen(),
      isOffered: this.offer !== undefined,
      mayAbort: has('abort'),
      mayResign: has('resign') && has('draw'),
      isCounting: this.countdown !== undefined,
      isAsked: this.question !== undefined,
    };
  }

  /** Answers an offer or a question. Then makes a move, or sometimes offers a draw, resigns or aborts the game. */
  act(): void {
    if (!this.isOn || this.board.getMovesAsLalg().length >= this.sleepsAt) return;
    if (this.offer) oneOf(this.offer.slice(0, 2), this._dice)();
    if (this.question && this._dice(40) === 0) oneOf(this.question, this._dice)();
    if (!this.playing.getActiveGame()?.isCurrentlyPlaying()) return;
    const { board } = this;
    const choice = this._dice(60);
    if (choice < 4) board.sendDraw();
    else if (choice < 6 && this.mayResign) board.sendResign();
    else if (choice < 8) board.sendAbort();
    else this._move();
  }

  /** Makes a random move, or a mate if there is one. If the opponent is to move, sometimes enters a pre-move. */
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
    if (!piece) return;
    const turn = `${this.gameId} ${this.board.getMovesAsLalg().length + 1}`;
    if (board.toMove() !== colour) this.preMoves.set(turn, move.toLALG());
    board.eventHub.fire('pieceMoved', { move, piece });
  }
}

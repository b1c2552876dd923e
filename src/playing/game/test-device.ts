import type { Side } from '../../../service/xmpp/games/game.ts';
import type { ClockElement } from '../../chess/clock-element.ts';
import { Move } from '../../chess/move.ts';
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
  /** The moves made here as the user has entered them, each with its game and the number of moves before it. */
  readonly made = new Set<string>();
  /** The last pre-move for each turn, by the game and the number of moves before it. */
  readonly preMoves = new Map<string, string>();
  /** The number of half-moves after which the user does nothing any more. */
  sleepsAt = Number.POSITIVE_INFINITY;
  /** Whether the user resigns now and then. */
  mayResign = true;
  /** Whether the user only moves back and forth. */
  isPeaceful = false;
  /** When the device last connected. */
  connectedAt = 0;
  isOn = true;
  /** What the user has entered, also if it wasn't played. */
  private readonly _entered = new Set<string>();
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
      const made = `${this.gameId} ${this.board.getMovesAsLalg().length - 1} ${move.toLALG()}`;
      if (this._entered.has(made)) this.made.add(made);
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
    if (this.isPeaceful) {
      this._goBack();
      return;
    }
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
    const state = this.board.getBoardComponent().getBoardState().clone();
    const colour = this.playing.getActiveGame()?.getOurColour();
    const isPreMove = state.toMove !== colour;
    if (isPreMove && this._dice(3) > 0) return;
    Object.assign(state, { toMove: colour });
    const moves = state.getCandidateMoves();
    const mate = moves.find((move) => state.getStateAfterMove(move).isCheckmate());
    const move = mate ?? (moves.length > 0 ? oneOf(moves, this._dice) : undefined);
    if (move) this._enter(move.toLALG(), isPreMove);
  }

  /** Claims a draw, and takes the last own piece back to its square. Without such a move, makes a harmless one. */
  private _goBack(): void {
    const { board } = this;
    const state = board.getBoardComponent().getBoardState();
    const game = this.playing.getActiveGame();
    if (!game?.isCurrentlyPlaying() || state.toMove !== game.getOurColour()) return;
    if (this.name === 'bob') board.sendDraw(); // if both do, they agree
    const last = board.getMovesAsLalg().at(-2) ?? '';
    const moves = state.getCandidateMoves().map((move) => move.toLALG());
    const back = last.slice(2, 4) + last.slice(0, 2);
    const move = moves.includes(back) ? back : moves.find((each) => /^(b1|g1|b8|g8|e1|e8)/.test(each));
    if (move) this._enter(move, false);
  }

  /** Plays a move on the board, and chooses the new piece if a pawn promotes. */
  private _enter(lalg: string, isPreMove: boolean): void {
    const board = this.board.getBoardComponent();
    const turn = `${this.gameId} ${this.board.getMovesAsLalg().length + Number(isPreMove)}`;
    const move = Move.createFromLalg(lalg.slice(0, 4));
    const piece = board.getDisplayPieceAt(move.fromColumn as number, move.fromRow as number);
    if (!piece) return;
    this._entered.add(`${turn} ${lalg}`);
    if (isPreMove) this.preMoves.set(turn, lalg);
    board.eventHub.fire('pieceMoved', { move, piece });
    const choice = lalg[4] && board.querySelector(`[data-promote-char=${lalg[4].toLowerCase()}]`);
    if (choice) choice.dispatchEvent(new Event('tap', { bubbles: true }));
  }
}

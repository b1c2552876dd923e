import { expect, vi } from 'vitest';
import type { MoveListDisplay } from '../../board/notation/move-list.ts';
import { BoardDriver } from '../../board/test-board.ts';
import type { ChessBoard } from '../../board/view/chess-board.ts';
import { INITIAL_FEN } from '../../chess/board-state.ts';
import { Move } from '../../chess/move.ts';
import { plainPgn } from '../../chess/test-games.ts';
import { EngineConnection, type SentCommand } from '../engine/test-connection.ts';
import './analysis-panel.ts';
import type { AnalysisPanel } from './analysis-panel.ts';

/** Opens by itself while the phone has a network. */
class PhoneConnection extends EngineConnection {
  static isOnline = true;

  constructor(url: string) {
    super(url);
    setTimeout(() => (PhoneConnection.isOnline ? this.open() : this.close(1006)));
  }
}

interface Start {
  pgn?: string | undefined;
  fen?: string | undefined;
  attributes?: Record<string, string>;
}

/** For tests: a panel and its board, with a player who uses both, and an engine that says what it is told. */
export class PanelDriver {
  readonly panel = document.createElement('analysis-panel') as AnalysisPanel;
  private readonly _driver: BoardDriver;

  private constructor(driver: BoardDriver) {
    this._driver = driver;
  }

  /** Waits until the panel is connected. The board shows a game at its beginning, or a position. */
  static async open({ pgn = '', fen = INITIAL_FEN, attributes = {} }: Start = {}): Promise<PanelDriver> {
    EngineConnection.sent = [];
    PhoneConnection.isOnline = true;
    vi.stubGlobal('WebSocket', PhoneConnection);
    const driver = new PanelDriver(pgn ? BoardDriver.withGame(pgn) : new BoardDriver(fen));
    for (const [name, value] of Object.entries(attributes)) driver.panel.setAttribute(name, value);
    document.body.append(driver.panel);
    driver.panel.setParentBoard(driver.board);
    await expect.poll(() => driver.said).toEqual(['auth']);
    await new Promise((done) => setTimeout(done)); // the panel follows the board from the next turn on
    return driver;
  }

  close(): void {
    this.panel.destroy();
    this.panel.remove();
    vi.useRealTimers();
    vi.unstubAllGlobals();
  }

  get board(): ChessBoard {
    return this._driver.board;
  }

  get list(): MoveListDisplay {
    return this._driver.list;
  }

  /** The names of all commands but the heartbeats. */
  get said(): string[] {
    return EngineConnection.sent.map(({ cmd }) => cmd).filter((cmd) => cmd !== 'ping');
  }

  get searches(): SentCommand[] {
    return EngineConnection.sent.filter(({ cmd }) => cmd === 'infinite' || cmd === 'bestmove');
  }

  /** The engine's rows, as they are read. */
  get rows(): string[] {
    return [...this.panel.querySelectorAll('.ov-engine-line')].map((row) => textOf(row));
  }

  /** Everything that is displayed of the panel's part of a class. */
  text(name: string): string {
    return textOf(this.panel.querySelector(`.${name}`));
  }

  get moves(): string {
    return plainPgn(this.list.moveList);
  }

  /** The move after which the board stands, as the list marks it. */
  get lastMove(): string {
    return textOf(this.list.querySelector('.ov-current-move'));
  }

  get arrows(): number {
    return this.board.querySelectorAll('.ov-board-arrow').length;
  }

  tap(name: string): void {
    this.panel.querySelector<HTMLElement>(`.${name} button`)?.click();
  }

  /** Taps a move in one of the engine's rows. */
  tapMove(row: number, move: number): void {
    this.panel
      .querySelectorAll('.ov-engine-line')
      [row - 1]?.querySelectorAll<HTMLElement>('.ov-move')
      [move - 1]?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  }

  /** Fills in the dialog for annotating, and starts. */
  async annotate(fields: Record<string, string> = {}): Promise<void> {
    this.tap('ov-eng-annotate-button');
    await Promise.resolve();
    const dialog = document.querySelector('.ov-engine-annotate-dialog:not([style*="opacity: 0"])') as Element;
    for (const [name, value] of Object.entries(fields)) {
      const input = dialog.querySelector(`[name=${name}]`) as HTMLInputElement;
      if (input.type === 'checkbox') input.checked = true;
      else input.value = value;
    }
    dialog.querySelector<HTMLElement>('.ov-dialog-buttons button')?.click();
  }

  /** The player's own move: the panel may refuse it. */
  play(lalg: string): boolean {
    return this.board.playMoveWithEventFiring(Move.createFromLalg(lalg));
  }

  /** Lets the engine say something about the newest search, or about an older one. */
  engine(line: string, { id } = this.searches.at(-1) as SentCommand): void {
    EngineConnection.tell('engine-line', { id, line });
  }

  notice(msg: string): void {
    EngineConnection.tell('engine-info', { msg });
  }

  analysed(moves: string[]): void {
    const analysis = moves.map((moveMade) => ({ moveMade, evals: [] }));
    EngineConnection.tell('analyse-game', { id: 1, msg: 'Analysis complete', analysis });
  }

  /** The phone loses its network. */
  goOffline(): void {
    PhoneConnection.isOnline = false;
    EngineConnection.latest.close(1006);
  }

  goOnline(): void {
    PhoneConnection.isOnline = true;
  }

  /** A new connection takes the place of a lost one. */
  reconnect(): void {
    EngineConnection.latest.open();
  }
}

const textOf = (element: Element | null) => element?.textContent.replace(/\s+/g, ' ').trim() ?? '';

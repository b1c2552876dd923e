import { onEnd } from '../../../foundation/lifetime.ts';
import type { CloudEngine, GameAnalysisResult } from '../../engine/cloud-engine.ts';
import type { SearchRequest } from '../../engine/commands.ts';
import type { BestMove, EngineLine } from '../../engine/uci-line.ts';

/** A search with its callbacks. */
export interface Search extends SearchRequest {
  fen: string;
  /** Search without a limit. The search has a best move only if it is cut short. */
  isEndless?: boolean;
  onLine(line: EngineLine): void;
  /** Called at the end of the search, with the latest version of each line, in the engine's order. */
  onBest(best: BestMove, lines: EngineLine[]): void;
  /** Called if the search was stopped or replaced. There will be no best move. */
  onDropped?(): void;
}

interface Game {
  moves: readonly string[];
  fen: string | undefined;
  engine: string;
}

/** Called while the engine doesn't answer. */
interface Waiting {
  /** The search takes longer than it should, or there is no connection. */
  isSlow(isConnected: boolean): void;
  /** The search has been given up. */
  isHopeless(): void;
}

const BEAT_MS = 5000;
/** The number of silent beats after which the user is told, the connection is replaced, and the search is given up. */
const [SLOW, DEAD, HOPELESS] = [2, 4, 9];

/**
 * The engine of a panel. It has one search at a time, whose callbacks get only its own results. After a lost
 * connection, the search and the analysis of a game are requested again.
 */
export class PanelEngine {
  /** The position that was searched last. */
  lastFen: string;
  private readonly _client: CloudEngine;
  private readonly _life: AbortSignal;
  private readonly _waiting: Waiting;
  private _search: Search | undefined;
  private _lines = new Map<number, EngineLine>();
  private _game: Game | undefined;
  private _quietBeats = 0;
  private _beats: ReturnType<typeof setInterval> | undefined;

  constructor(client: CloudEngine, life: AbortSignal, waiting: Waiting) {
    this._client = client;
    this._life = life;
    this._waiting = waiting;
    this.lastFen = client.lastFen;
    client.on('engineSocketReady', () => this._sendAll());
    client.on('lineArrived', (line) => this._heard(line));
    client.on('nodeInfoArrived', () => this._heard());
    client.on('currentMoveArrived', () => this._heard());
    client.on('bestMoveArrived', (best) => this._ended(best));
    onEnd(life, () => {
      this._rest();
      client.destroy();
    });
  }

  get isSearching(): boolean {
    return this._search !== undefined;
  }

  /** Whether `search` is running. */
  isAt(search: Search | undefined): boolean {
    return search !== undefined && search === this._search;
  }

  /** Starts a search, which replaces the last one. */
  ask(search: Search): void {
    if (this._life.aborted) return;
    const dropped = this._search;
    this._search = search;
    this.lastFen = search.fen;
    this._send();
    this._quietBeats = 0;
    clearInterval(this._beats);
    this._beats = setInterval(() => this._beat(), BEAT_MS);
    dropped?.onDropped?.();
  }

  /** Ends the search without its best move. */
  stop(): void {
    if (this._life.aborted) return;
    const dropped = this._search;
    this._rest();
    this._client.incrementAnalysisId();
    this.cutShort();
    dropped?.onDropped?.();
  }

  /** Ends the search early, with the best move that it has found. */
  cutShort(): void {
    if (this._isConnected) this._client.stop();
  }

  /** Ends all searches of the user, including those on other screens and devices. */
  stopAll(): void {
    if (this._isConnected) this._client.stopAll();
  }

  /** Requests the analysis of a game. A search can run at the same time. */
  analyseGame(moves: readonly string[], fen: string | undefined, engine: string): void {
    if (this._life.aborted) return;
    this._game = { moves, fen, engine };
    this._sendAll();
  }

  get awaitsGame(): boolean {
    return this._game !== undefined;
  }

  /** Accepts the analysis of a game. Returns false if it is for an earlier game, which nobody needs any more. */
  takeGame({ analysis }: GameAnalysisResult): boolean {
    if (this._game?.moves.some((move, ply) => (analysis?.[ply]?.moveMade ?? move) !== move)) return false;
    this._game = undefined;
    return true;
  }

  /** Whether the connection is open. Otherwise nothing is sent: a queued "stop", for example, could come too late. */
  private get _isConnected(): boolean {
    return this._client.socket.isOpen();
  }

  /** Sends all current requests, which a new connection doesn't know. */
  private _sendAll(): void {
    const { moves, fen, engine } = this._game ?? {};
    if (moves && this._isConnected) this._client.requestFullGameAnalysis(moves, fen, engine);
    this._send(); // last, because the client handles only its latest request
  }

  private _send(): void {
    const { fen, engine, searchParams, isEndless } = this._search ?? {};
    this._lines = new Map();
    if (!this._search || !this._isConnected) return;
    if (isEndless) this._client.requestInfiniteAnalysis({ fen, engine, searchParams });
    else this._client.requestBestMove({ fen, engine, searchParams });
  }

  private _heard(line?: EngineLine): void {
    this._quietBeats = 0;
    if (!line || !this._search) return;
    this._lines.set(line.multiPv ?? 1, line);
    this._search.onLine(line);
  }

  private _ended(best: BestMove): void {
    const search = this._search;
    const lines = withoutTwins([...this._lines].sort(([a], [b]) => a - b).map(([, line]) => line));
    this._rest();
    search?.onBest(best, lines);
  }

  private _rest(): void {
    this._search = undefined;
    clearInterval(this._beats);
  }

  /**
   * Checks for a silent engine. Counts beats and not time, because a phone may sleep for an hour between two of them.
   */
  private _beat(): void {
    if (this._search?.isEndless && this._lines.size > 0) return; // a deep search can be silent for long
    if (!this._isConnected) {
      this._waiting.isSlow(false);
      return;
    }
    this._quietBeats++;
    if (this._quietBeats === SLOW) this._waiting.isSlow(true);
    // A connection can die without closing, as when a phone changes networks.
    if (this._quietBeats === DEAD) this._client.socket.open();
    if (this._quietBeats < HOPELESS) return;
    this.stop();
    this._waiting.isHopeless();
  }
}

/** An engine that is stopped in the middle of a depth may return a move twice. Keeps the deeper line. */
function withoutTwins(lines: readonly EngineLine[]): EngineLine[] {
  const byDepth = [...lines].sort((a, b) => (a.depth ?? 0) - (b.depth ?? 0));
  const deepest = new Map(byDepth.map((line) => [line.pv?.[0], line]));
  return lines.filter((line) => deepest.get(line.pv?.[0]) === line);
}

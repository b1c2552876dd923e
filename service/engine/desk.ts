import type { WebSocket } from 'ws';
import type { EngineCommand } from '../../src/analysis/engine/commands.ts';
import type { GameReply, NoticeReply, OutputReply } from '../../src/analysis/engine/replies.ts';
import { onEnd } from '../../src/foundation/lifetime.ts';
import type { Unchecked } from '../answers.ts';
import { WorkLimit } from '../limits/work-limit.ts';
import { logError } from '../log-error.ts';
import { send } from '../net/connections.ts';
import { readGame, readSearch } from './engine-input.ts';
import type { EnginePool } from './engine-pool.ts';
import type { EngineProcess, UciSearch } from './engine-process.ts';
import { analyseGame } from './game-analysis.ts';

/** A user or guest of the engines, with a desk for each connection. */
export interface EngineUser {
  desks: Set<SearchDesk>;
  /** How many searches and analyses they have started so far. */
  requests: number;
}

interface Search {
  /** 0 once no engine works on it. */
  threads: number;
  stop: AbortController;
}

const MAX_THREADS = 4;
/** How long a search with a time limit goes on while others wait for its engine. The app's own are rarely longer. */
const MAX_MS_WHILE_OTHERS_WAIT = 5000;
/** How many games of one connection are analysed at a time. */
const MAX_GAMES = 3;

/** Handles the engine commands of one connection, which has one search at a time. */
export class SearchDesk {
  private readonly _connection: WebSocket;
  private readonly _user: EngineUser;
  private readonly _pool: EnginePool;
  /** How many requests the user may make in all. */
  private readonly _quota: number;
  private readonly _life = new AbortController();
  private _search: Search | undefined;
  private _lastSearch = Promise.resolve();
  /** Begins with the newest game, because its player is looking at it now. */
  private readonly _games = new WorkLimit(MAX_GAMES, true);

  constructor(connection: WebSocket, user: EngineUser, pool: EnginePool, quota = Number.POSITIVE_INFINITY) {
    this._connection = connection;
    this._user = user;
    this._pool = pool;
    this._quota = quota;
    user.desks.add(this);
  }

  async take(command: Unchecked<EngineCommand>): Promise<void> {
    const { cmd, id } = command;
    if (cmd === 'stop') this.stop();
    else if (cmd === 'stop-all') for (const desk of this._user.desks) desk.stop();
    else if (cmd === 'bestmove' || cmd === 'infinite') this._startSearch(command);
    else if (cmd === 'analyse-game') await this._games.do(() => this._analyseGame(command));
    else send(this._connection, 'error', { id, errorResult: 'unknown-command' });
  }

  stop(): void {
    this._search?.stop.abort();
  }

  close(): void {
    this.stop();
    this._life.abort();
    this._user.desks.delete(this);
  }

  private _startSearch(command: Unchecked<EngineCommand>): void {
    this.stop(); // a newer search takes the place of the last
    const search = readSearch(command);
    const threads = search?.threads ?? 0;
    const using = [...this._user.desks].reduce((sum, desk) => sum + (desk === this ? 0 : desk._threads), 0);
    if (!search) this._refuse();
    else if (threads + using > MAX_THREADS) {
      this._notify(`Too many threads, using ${using} - requested ${threads} - max ${MAX_THREADS}`);
    } else if (this._hasQuota()) {
      const current = { threads, stop: new AbortController() };
      this._search = current;
      // Waits for the last search to end. Its engine stops at once, and still knows the moves around.
      this._lastSearch = this._lastSearch.then(() => this._run(command, search, current));
    }
  }

  private get _threads(): number {
    return this._search?.threads ?? 0;
  }

  /** Sends the lines as they come, and the best move at the end. For an endless search, the end is the user's stop. */
  private async _run({ id, cmd }: Unchecked<EngineCommand>, search: UciSearch, current: Search): Promise<void> {
    const { signal } = current.stop;
    const interruption = new AbortController();
    const end = AbortSignal.any([signal, interruption.signal]);
    const tell = (line: string) => send(this._connection, 'engine-line', { id, line } satisfies Unchecked<OutputReply>);
    let best = 'bestmove (none)';
    const hear = (line: string) => {
      if (line.startsWith('bestmove')) best = line;
      else tell(line);
    };
    const work = (engine: EngineProcess) => engine.search(search, hear, end);
    const onWait = () => this._notify('Trying to grab engine');
    const isEndless = cmd === 'infinite';
    const giveWay = () => {
      if (isEndless) this._notify('Engine interrupted, needed for another task');
      interruption.abort();
    };
    const safeMs = isEndless ? 0 : MAX_MS_WHILE_OTHERS_WAIT;
    try {
      await this._pool.use({ owner: this._user, work, signal, onWait, giveWay, safeMs });
    } catch (error) {
      if (!signal.aborted) return this._failed(error);
    } finally {
      current.threads = 0;
    }
    if (isEndless) onEnd(signal, () => tell(best));
    else tell(best);
  }

  private async _analyseGame(command: Unchecked<EngineCommand>): Promise<void> {
    if (this._life.signal.aborted) return;
    const { id } = command;
    const plies = readGame(command);
    if (!plies) return this._refuse();
    if (!this._hasQuota()) return;
    try {
      const found = await analyseGame(plies, this._pool, this._user, this._life.signal);
      if (this._life.signal.aborted) return;
      const initPos = plies[0]?.position.toFen();
      const reply: Unchecked<GameReply> = { id, msg: 'Analysis complete', ...found, initPos };
      send(this._connection, 'analyse-game', reply);
    } catch (error) {
      if (!this._life.signal.aborted) this._failed(error);
    }
  }

  private _hasQuota(): boolean {
    const isLeft = this._user.requests < this._quota;
    if (isLeft) this._user.requests++;
    else this._notify('Analysis quota used. No requests are left.');
    return isLeft;
  }

  private _failed(error: unknown): void {
    logError('engine', error);
    this._refuse();
  }

  /** Sends the message of an engine that was given an impossible position. The client then stops waiting. */
  private _refuse(): void {
    this._notify('Engine exited unexpectedly');
  }

  private _notify(msg: string): void {
    send(this._connection, 'engine-info', { msg } satisfies NoticeReply);
  }
}

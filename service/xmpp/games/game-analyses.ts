import type { EnginePool } from '../../engine/engine-pool.ts';
import { logError } from '../../log-error.ts';
import type { FinishedGames } from './finished-games.ts';
import type { GameRecord } from './game.ts';
import { analysePlayed } from './played-analysis.ts';

/** After a restart of the service, the players' apps need this time to connect again. They then get the news. */
const RETURN_MS = 10_000;

type News = Awaited<ReturnType<typeof analysePlayed>>['news'];

/** Has engines analyse the games that await it, and stores the verdicts with them. */
export class GameAnalyses {
  private readonly _engines: EnginePool;
  private readonly _finished: FinishedGames;
  private readonly _analysed: (record: GameRecord, news: News) => void;
  private readonly _life = new AbortController();

  /** `analysed` is called with each game that has its verdicts. */
  constructor(engines: EnginePool, finished: FinishedGames, analysed: (record: GameRecord, news: News) => void) {
    this._engines = engines;
    this._finished = finished;
    this._analysed = analysed;
  }

  /** Analyses a game that has just ended. If that fails, the game still awaits it at the next start. */
  add(record: GameRecord): void {
    this._analyse(record).catch((error) => this._log(error));
  }

  /** Analyses the games that the last run of the service has left, one by one. If one fails again, it is given up. */
  async resume(): Promise<void> {
    const ids = this._finished.unanalysed;
    if (ids.length === 0) return;
    await new Promise((done) => setTimeout(done, RETURN_MS).unref());
    for (const id of ids) {
      if (this._life.signal.aborted) return;
      await this._analyse(this._finished.find(id) as GameRecord).catch((error) => {
        this._log(error);
        if (!this._life.signal.aborted) this._finished.judge(id);
      });
    }
  }

  close(): void {
    this._life.abort();
  }

  private async _analyse(record: GameRecord): Promise<void> {
    const { news, verdicts } = await analysePlayed(record, this._engines);
    if (this._life.signal.aborted) return;
    this._finished.judge(record.id, verdicts);
    this._analysed(record, news);
  }

  /** When the service ends, so do its engines. That is no error. */
  private _log(error: unknown): void {
    if (!this._life.signal.aborted) logError('analysis', error);
  }
}

import { Logger } from '../../foundation/logger.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import type { AnalysisReply, ProblemRecord } from '../records.ts';
import type { ProblemLoader } from '../stages/problem-loader.ts';

/** A problem that cannot start yet. */
interface HeldProblem {
  record: ProblemRecord;
  replay: boolean;
}

/** The fields that an analysis may add to a record. */
const FIELDS = [
  ...['pgn', 'pgn_analysis', 'original_pgn', 'problem_startply', 'position', 'startPosition'],
  ...['problem_id', 'num_comments_all', 'num_comments', 'different_mistakes', 'tags', 'num_prob_history'],
  ...['use_play_best_alts', 'use_show_best_alts', 'use_optional_play_best_alts', 'use_optional_show_best_alts'],
  ...['use_auto_show_best_alts', 'use_auto_show_best_alts_for_annoying_alts', 'showBestMethod'],
  ...['use_opponent_alts', 'use_solution_alts'],
];
/** After this time, a problem starts without its analysis. So users can solve the problems of a book offline. */
const ANALYSIS_LIMIT_MS = 2000;
const log = new Logger('chess-tactics');

/**
 * Holds a problem back until the service has sent an engine's lines for it. The problems of books come without these.
 */
export class AnalysisRequest {
  private readonly _loader: ProblemLoader;
  private readonly _socket: Pick<WebSocketClient, 'connectionStarted'>;
  private readonly _giveUp: (refusal: AnalysisReply) => void;
  private _held: (HeldProblem & { pguid: string }) | undefined;
  private _wait: ReturnType<typeof setTimeout> | undefined;

  /** `giveUp` is called with a refusal if no reply arrives. */
  constructor(
    loader: ProblemLoader,
    socket: Pick<WebSocketClient, 'connectionStarted'>,
    giveUp: (refusal: AnalysisReply) => void,
  ) {
    this._loader = loader;
    this._socket = socket;
    this._giveUp = giveUp;
  }

  send(record: ProblemRecord, replay: boolean): void {
    const pguid = uniqueId();
    this._held = { record, replay, pguid };
    this._loader.loadMore({ ...record, pguid });
    const refusal = { pguid, errorResult: 'noAnswer' };
    this._wait = setTimeout(() => this._giveUp(refusal), this._socket.connectionStarted ? ANALYSIS_LIMIT_MS : 0);
  }

  /** Returns the problem with its analysis, or unchanged after a refusal. Undefined if the reply isn't awaited. */
  take(reply: AnalysisReply): HeldProblem | undefined {
    const held = this._held;
    const isOwn = reply.pguid === undefined ? Boolean(reply.errorResult) : reply.pguid === held?.pguid;
    if (!held || !isOwn) {
      log.debug(held ? 'Non matching pguid' : 'Not pending analysis, so ignoring result');
      return undefined;
    }
    if (reply.errorResult) log.warn(reply.errorResult, 'got no analysis');
    this.cancel();
    const added = Object.fromEntries(Object.entries(reply).filter(([name, value]) => value && FIELDS.includes(name)));
    return { record: { ...held.record, ...added, requestAnalysis: false }, replay: held.replay };
  }

  /** Stops waiting. */
  cancel(): void {
    clearTimeout(this._wait);
    this._held = undefined;
    this._loader.settle();
  }
}

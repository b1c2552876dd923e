import { BoardState } from '../../src/chess/board-state.ts';
import type { MoveEval } from '../../src/chess/evaluation.ts';
import { Move } from '../../src/chess/move.ts';
import type { RawLine } from '../../src/chess/quality/normalise.ts';
import type { AnalysisReply, EvalSync } from '../../src/openings/opening-messages.ts';
import type { Engines } from '../engine/engine.ts';
import { logError } from '../log-error.ts';
import type { Store } from '../storage/store.ts';
import { untracked } from '../storage/tracking.ts';
import type { PlacedMove } from './repertoires.ts';

/** The engine's depths: a quick look for a user who is waiting, and a closer one on request. */
const GLANCE_PLIES = 8;
const LOOK_PLIES = 14;
/** How many positions can be waiting or judged at a time. */
const MAX_POSITIONS = 1000;
/** How many positions are judged before their verdicts are saved. */
const SAVED_AT_ONCE = 20;
/** The oldest verdicts are deleted. Most have long been given to the moves for which somebody wanted them. */
const MAX_VERDICTS = 50_000;

/** Has the service's engines judge moves by the positions that they lead to. */
export class MoveJudge {
  private readonly _engines: Engines;
  /** By the position key after the move, the oldest first. From the view of the side that has played it. */
  private readonly _verdicts: Record<string, MoveEval>;
  /** The positions that the engines still have to look at closely, by their keys. */
  private readonly _waiting: Record<string, object>;
  private _isAtWork = false;

  constructor(engines: Engines, store: Store) {
    this._engines = engines;
    this._verdicts = store.records('move-verdicts');
    this._waiting = store.records('moves-to-judge');
    void this._work();
  }

  /** Has the engines look closely at moves in the background. Returns how many are known, waiting and added. */
  plan(moves: readonly PlacedMove[]): AnalysisReply {
    const missing = [...new Set(moves.filter(({ move }) => !move.eval).map(keyAfter))];
    const isKnown = (key: string) => (this._verdicts[key]?.depth ?? 0) >= LOOK_PLIES;
    const waiting = missing.filter((key) => this._waiting[key]);
    const added = missing
      .filter((key) => !isKnown(key) && !this._waiting[key])
      .slice(0, MAX_POSITIONS - Object.keys(this._waiting).length);
    for (const key of added) this._waiting[key] = {};
    void this._work();
    return {
      totalMoves: moves.length,
      numMissingFens: missing.length,
      alreadyCached: missing.filter(isKnown).length,
      actuallyAdded: added.length,
      alreadyInQueue: waiting.length,
      quotaLeft: MAX_POSITIONS - Object.keys(this._waiting).length,
    };
  }

  /** Gives moves their verdicts. Those without one get a quick look first. `work` does long tasks step by step. */
  async judge(
    moves: readonly PlacedMove[],
    minDepth: number,
    work: <Result>(steps: Iterator<void, Result>) => Promise<Result>,
  ): Promise<EvalSync> {
    const keys = await work(keysAfter(moves));
    const unknown = new Set(keys.filter((key) => !this._verdicts[key]));
    await this._look([...unknown].slice(0, MAX_POSITIONS), GLANCE_PLIES);
    const depths = await work(this._giveVerdicts(moves, keys, minDepth));
    if (depths.length === 0) return { numSynced: 0 };
    const avDepth = depths.reduce((sum, depth) => sum + depth, 0) / depths.length;
    return { numSynced: depths.length, avDepth, minDepth: Math.min(...depths), maxDepth: Math.max(...depths) };
  }

  /** Returns the depths of the verdicts. */
  private *_giveVerdicts(
    moves: readonly PlacedMove[],
    keys: readonly string[],
    minDepth: number,
  ): Generator<void, number[]> {
    const depths: number[] = [];
    for (const [i, { move }] of moves.entries()) {
      yield;
      const verdict = untracked(this._verdicts)[keys[i] ?? ''];
      if (!verdict || (verdict.depth ?? 0) < minDepth) continue;
      move.eval = { ...verdict };
      depths.push(verdict.depth ?? 0);
    }
    return depths;
  }

  /** Looks at all positions that are waiting, also at those from before a restart of the service. */
  private async _work(): Promise<void> {
    if (this._isAtWork) return;
    this._isAtWork = true;
    while (true) {
      const keys = Object.keys(this._waiting).slice(0, SAVED_AT_ONCE);
      if (keys.length === 0) break;
      try {
        await this._look(keys, LOOK_PLIES);
      } catch (error) {
        if (this._engines.isClosed) return;
        logError('repertoire moves', error);
      }
      for (const key of keys) delete this._waiting[key];
    }
    this._isAtWork = false;
  }

  private async _look(keys: readonly string[], depth: number): Promise<void> {
    const positions = keys.map((key) => new BoardState(`${key} 0 1`));
    const how = { depth, lines: 1 };
    const { analysis } = await this._engines.judge(positions, this, new AbortController().signal, how);
    analysis.forEach(({ evals: [best] = [] }, i) => {
      if (best) this._verdicts[keys[i] ?? ''] = forMover(best);
    });
    for (const key of Object.keys(this._verdicts).slice(0, -MAX_VERDICTS)) delete this._verdicts[key];
  }
}

function* keysAfter(moves: readonly PlacedMove[]): Generator<void, string[]> {
  const keys: string[] = [];
  for (const move of moves) {
    keys.push(keyAfter(move));
    yield;
  }
  return keys;
}

const keyAfter = ({ key, move }: PlacedMove) => Move.createFromLalg(move.lalg, key).toAfterMoveKey();

/** Turns a verdict round, because the engine's is for the side that answers the move. */
function forMover({ mate, score, depth }: RawLine): MoveEval {
  const isMate = mate !== undefined;
  return { isMate, score: 0 - Number(isMate ? mate : score), depth: Number(depth) };
}

import { BoardState } from '../../src/chess/board-state.ts';
import type { MoveEval } from '../../src/chess/evaluation.ts';
import { Move } from '../../src/chess/move.ts';
import type { RawLine } from '../../src/chess/quality/normalise.ts';
import type { AnalysisReply, EvalSync } from '../../src/openings/opening-messages.ts';
import type { Engines } from '../engine/engine.ts';
import { logError } from '../log-error.ts';
import type { PlacedMove } from './repertoires.ts';

/** The engine's depths: a quick look for a user who is waiting, and a closer one on request. */
const GLANCE_PLIES = 8;
const LOOK_PLIES = 14;
/** How many positions can be waiting or judged at a time. */
const MAX_POSITIONS = 1000;

/** Has the service's engines judge moves by the positions that they lead to. */
export class MoveJudge {
  private readonly _engines: Engines;
  /** By the position key after the move. From the view of the side that has played it. */
  private readonly _verdicts = new Map<string, MoveEval>();
  private readonly _waiting = new Set<string>();

  constructor(engines: Engines) {
    this._engines = engines;
  }

  /** Has the engines look closely at moves in the background. Returns how many are known, waiting and added. */
  plan(moves: readonly PlacedMove[]): AnalysisReply {
    const missing = [...new Set(moves.filter(({ move }) => !move.eval).map(keyAfter))];
    const isKnown = (key: string) => (this._verdicts.get(key)?.depth ?? 0) >= LOOK_PLIES;
    const waiting = missing.filter((key) => this._waiting.has(key));
    const added = missing
      .filter((key) => !isKnown(key) && !this._waiting.has(key))
      .slice(0, MAX_POSITIONS - this._waiting.size);
    for (const key of added) this._waiting.add(key);
    this._look(added, LOOK_PLIES)
      .catch((error) => logError('repertoire moves', error))
      .finally(() => {
        for (const key of added) this._waiting.delete(key);
      });
    return {
      totalMoves: moves.length,
      numMissingFens: missing.length,
      alreadyCached: missing.filter(isKnown).length,
      actuallyAdded: added.length,
      alreadyInQueue: waiting.length,
      quotaLeft: MAX_POSITIONS - this._waiting.size,
    };
  }

  /** Gives moves their verdicts. Those without one get a quick look first. `work` does long tasks step by step. */
  async judge(
    moves: readonly PlacedMove[],
    minDepth: number,
    work: <Result>(steps: Iterator<void, Result>) => Promise<Result>,
  ): Promise<EvalSync> {
    const keys = await work(keysAfter(moves));
    const unknown = new Set(keys.filter((key) => !this._verdicts.has(key)));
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
      const verdict = this._verdicts.get(keys[i] ?? '');
      if (!verdict || (verdict.depth ?? 0) < minDepth) continue;
      move.eval = verdict;
      depths.push(verdict.depth ?? 0);
    }
    return depths;
  }

  private async _look(keys: readonly string[], depth: number): Promise<void> {
    const positions = keys.map((key) => new BoardState(`${key} 0 1`));
    const how = { depth, lines: 1 };
    const { analysis } = await this._engines.judge(positions, this, new AbortController().signal, how);
    analysis.forEach(({ evals: [best] = [] }, i) => {
      if (best) this._verdicts.set(keys[i] ?? '', forMover(best));
    });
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

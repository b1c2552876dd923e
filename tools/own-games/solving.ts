import type { AnalysedLine } from '../../src/chess/engine-lines.ts';
import { type Beginning, isOnlyMove, progressOf } from '../../src/problems/own-games/progress.ts';
import type { Engine } from '../tactics/engine.ts';
import { positionAfter } from '../tactics/position.ts';
import { lengthen, toRecord } from './engine-lines.ts';

const LOOK = { nodes: 1_000_000, lines: 2 };
/** The length of a line that shows what is won. */
const LINE_PLIES = 16;

/** Solves a problem with the best moves, judged as in the app. Resolves with whether `most` moves are enough. */
export async function endsWithin(engine: Engine, fen: string, most: number): Promise<boolean> {
  const start = positionAfter(fen);
  let state = start;
  let beginning: Beginning | undefined;
  let lines = await look(engine, fen);
  for (let count = 0; count < most; count++) {
    const best = lines[0] as AnalysedLine;
    beginning ??= { officers: start.getMaterialBalanceNoPawns(), isMate: best.isMate };
    const pv = await lengthen(engine, state.toFen(), best.pv, LINE_PLIES);
    const progress = progressOf(state, { ...best, pv }, beginning);
    if (progress === 'solved') return true;
    state = positionAfter(state.toFen(), ...pv.slice(0, 2));
    lines = await look(engine, state.toFen());
    if (progress === 'perhaps' && !isOnlyMove(lines)) return true;
  }
  return false;
}

const look = async (engine: Engine, fen: string) => (await engine.search(fen, LOOK)).lines.map(toRecord);

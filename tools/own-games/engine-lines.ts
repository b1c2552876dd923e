import type { AnalysedLine } from '../../src/chess/engine-lines.ts';
import { type Engine, isMate, type Line, MATE } from '../tactics/engine.ts';
import { positionAfter } from '../tactics/position.ts';

const LOOK_ON = { nodes: 300_000 };

/** Converts an engine's line into the app's form. */
export function toRecord({ score, depth, moves: pv }: Line): AnalysedLine {
  if (!isMate(score)) return { isMate: false, score, depth, pv };
  return { isMate: true, score: score > 0 ? MATE - score : -MATE - score, depth, pv };
}

/**
 * The first `count` moves of a line. If a search ends in the middle of a depth, its line may be shorter. Further
 * searches then add the rest.
 */
export async function lengthen(
  engine: Engine,
  fen: string,
  moves: readonly string[],
  count: number,
): Promise<string[]> {
  const line = [...moves];
  while (line.length < count) {
    const [rest] = (await engine.search(positionAfter(fen, ...line).toFen(), LOOK_ON)).lines;
    if (!rest) break;
    line.push(...rest.moves);
  }
  return line.slice(0, count);
}

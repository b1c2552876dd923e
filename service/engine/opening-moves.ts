import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import type { RawPly } from '../../src/chess/quality/normalise.ts';
import { findOpening } from '../explorer/openings.ts';

/** In hundredths of a pawn. */
const REAL_LOSS = 100;

/**
 * Trusts the moves of a known opening, by removing what the engine would rather have played: a short search finds fault
 * even with the Queen's Gambit. A move that loses a pawn stays a mistake, whatever it is called. Changes the list, and
 * returns it.
 */
export function trustOpening(analysis: RawPly[], start: string | undefined): RawPly[] {
  const known = start === INITIAL_FEN ? (findOpening(analysis.map(({ moveMade }) => moveMade))?.length ?? 0) : 0;
  for (const [i, ply] of analysis.slice(0, known).entries()) {
    const [best] = ply.evals;
    const own = ply.evals.find(({ pv }) => pv?.[0] === ply.moveMade)?.score;
    const score = Number(own ?? -Number(analysis[i + 1]?.evals[0]?.score));
    if (Number(best?.score) - score < REAL_LOSS) ply.evals = [{ ...best, score, pv: [String(ply.moveMade)] }];
  }
  return analysis;
}

import type { PlyAnalysis } from '../../src/chess/engine-lines.ts';
import type { Verdict } from '../../src/chess/quality/compare.ts';

/** What the engine thinks of a move and of the best one there, from the mover's side. */
export interface JudgedPly {
  best: Verdict;
  played: Verdict;
  /** 1 for the best move, 2 for the second best, 3 for all others. */
  place: number;
}

/** Writes what is worth keeping of a game's analysis. `isMate` tells a mate at the end from a stalemate. */
export function writeVerdicts(analysis: readonly PlyAnalysis[], isMate: boolean): string {
  const plies = analysis.flatMap(({ moveMade, evals }) => {
    if (!moveMade) return [];
    const index = evals.findIndex(({ pv }) => pv[0] === moveMade);
    const [best, played] = [evals[0], evals[index]];
    if (!best || !played) return '';
    const isDraw = played.isMateOrStalemateEnd && !isMate;
    return `${write(best)} ${isDraw ? 0 : write(played)} ${index + 1}`;
  });
  return plies.join();
}

/** Reads a text such as "31 31 1,25 #-3 3". Undefined for moves that weren't judged. */
export function readVerdicts(text: string): (JudgedPly | undefined)[] {
  return text.split(',').map((ply) => {
    const [best, played, place] = ply.split(' ');
    return best && played ? { best: read(best), played: read(played), place: Number(place) } : undefined;
  });
}

const write = ({ isMate, score }: Verdict) => `${isMate ? '#' : ''}${score}`;
const read = (text: string): Verdict => ({ isMate: text.startsWith('#'), score: Number(text.replace('#', '')) });

import { evalToString } from '../../chess/evaluation.ts';
import type { Colour } from '../../chess/piece.ts';
import type { SolutionEval } from './records.ts';

/** The point of view from which evaluations are shown. */
export interface EvalView {
  /** The side whose moves are guessed. */
  colour: Colour;
  /** Always show White's point of view. */
  whiteView: boolean;
}

/** "+0.35" or "mate 3". */
export function verdictText(verdict: SolutionEval, { colour, whiteView }: EvalView): string {
  return evalToString(verdict, colour, whiteView);
}

/** The comment before a guessed move in the move list: "(+0.35)". */
export const verdictComment = (verdict: SolutionEval, view: EvalView): string => `(${verdictText(verdict, view)})`;

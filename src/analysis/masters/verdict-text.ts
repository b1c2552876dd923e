import { evalToString } from '../../chess/evaluation.ts';
import type { Colour } from '../../chess/piece.ts';
import type { SolutionEval } from './records.ts';

/** From whose side verdicts are shown. */
export interface EvalView {
  /** The side whose moves are guessed. */
  colour: Colour;
  /** White's side, whoever guesses. */
  whiteView: boolean;
}

/** "+0.35" or "mate 3". */
export function verdictText(verdict: SolutionEval, { colour, whiteView }: EvalView): string {
  return evalToString(verdict, colour, whiteView);
}

/** What stands before a guessed move in the move list: "(+0.35)". */
export const verdictComment = (verdict: SolutionEval, view: EvalView): string => `(${verdictText(verdict, view)})`;

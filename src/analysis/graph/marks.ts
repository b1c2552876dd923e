import type { Colour } from '../../chess/piece.ts';
import { english } from '../../foundation/i18n/english.ts';
import type { EvalGraphPoint } from './points.ts';

/** The kinds of marks that the graph counts, the best first: their names, and the NAGs that each covers. */
export const MARK_KINDS: readonly (readonly [name: string, nags: readonly number[]])[] = [
  [english('Good moves'), [1]],
  [english('Only moves'), [7, 8]],
  [english('Inaccuracies'), [6]],
  [english('Mistakes'), [2]],
  [english('Blunders'), [4]],
];

/** The number of a group: the moves of one side with marks of one kind. White's groups come first, then Black's. */
export function groupFor(colour: Colour, kind: number): number {
  return colour * MARK_KINDS.length + kind;
}

/** The group of a move. Undefined if the move has no mark. */
function groupOf({ colour, nag: { nag } }: EvalGraphPoint): number | undefined {
  const kind = MARK_KINDS.findIndex(([, nags]) => nags.includes(nag));
  return kind < 0 ? undefined : groupFor(colour, kind);
}

/** The number of moves in each group. */
export function countMarks(points: readonly EvalGraphPoint[]): number[] {
  const counts: number[] = new Array(2 * MARK_KINDS.length).fill(0);
  for (const group of points.map(groupOf)) if (group !== undefined) counts[group] = (counts[group] ?? 0) + 1;
  return counts;
}

/** Whether a move is in one of the chosen groups. If none is chosen, all moves are included. */
export function isChosen(point: EvalGraphPoint, chosen: ReadonlySet<number>): boolean {
  const group = groupOf(point);
  return chosen.size === 0 || (group !== undefined && chosen.has(group));
}

import { numberedMove } from '../../chess/notation/numbered-move.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import type { Solution } from './solution.ts';

/** The heading for comments and tags after `ply` half-moves: the last of these, or "Entire Game". */
export function moveHeader(solution: Solution, ply: number): string {
  if (ply === 0) return translate('Entire Game');
  const move = solution.game.moveList.getMoveForPly(ply - 1);
  return move.atEnd ? '' : numberedMove(move);
}

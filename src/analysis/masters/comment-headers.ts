import { numberedMove } from '../../board/notation/numbered-move.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import type { Solution } from './solution.ts';

/** What comments and tags are about once so many moves of the game are played: the last of them, or the whole game. */
export function moveHeader(solution: Solution, ply: number): string {
  if (ply === 0) return translate('Entire Game');
  const move = solution.game.moveList.getMoveForPly(ply - 1);
  return move.atEnd ? '' : numberedMove(move);
}

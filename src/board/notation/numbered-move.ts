import type { Move } from '../../chess/move.ts';
import { BLACK } from '../../chess/piece.ts';

/** A move that stands alone, such as "13.Bc4" or "12...Nf6", with the user's piece letters. */
export function numberedMove(move: Move): string {
  return `${move.getMoveNumber()}${move.toMove() === BLACK ? '...' : '.'}${move.toSAN({ i18n: true })}`;
}

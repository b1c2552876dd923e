import { Move } from '../../chess/move.ts';
import type { ScreenView } from '../screen/screen-view.ts';
import { attachMoves, type ScoredMoves } from './endgame-moves.ts';

/** Takes back a slower move. It stays in the list as a variation of the best move, which is hidden. */
export function takeBack({ board, moveList: list }: ScreenView, move: Move, moves: ScoredMoves): void {
  board.supressToMoveUpdates();
  board.doWithSoundsAndAnimsOff(() => {
    let hidden = list.moveList.getCurrentMove();
    if (hidden.atEnd) {
      const best = Move.createFromLalg(moves[0]?.move ?? '');
      best.obscure = true;
      hidden = board.playMove(best);
      attachMoves(hidden, moves);
      list.backMove({ allowObscure: true });
    }
    board.playMove(move);
    list.backMove();
    // `backMove` ends inside the variation.
    list.moveList.setCurrentMove(hidden);
    list.showCurrentMove();
  });
  board.unsupressToMoveUpdates();
}

/** Replaces the hidden move at the list's cursor by the move that is played there, and reveals it. */
export function uncover({ moveList: list }: ScreenView, lalg: string): void {
  const hidden = list.moveList.getCurrentMove();
  if (!hidden.obscure) return;
  hidden.obscure = undefined;
  hidden.initFromLalg(lalg);
  list.refreshMoveNode(hidden);
}

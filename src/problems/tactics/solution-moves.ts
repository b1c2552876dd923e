import './solution-moves.css';
import type { ScreenView } from '../screen/screen-view.ts';
import { followMoves } from '../solution/follow-moves.ts';
import type { Solution } from '../solution/read-solution.ts';

/**
 * Shows a solution in the move list, with the engine's lines if `withComputerLines` is set and it has them. The board
 * keeps its position. What the user played apart from the solution, such as another mate, becomes a variation of it.
 */
export function showSolutionMoves(view: ScreenView, { game, tree }: Solution, withComputerLines: boolean): void {
  const { board, moveList: list } = view;
  const shown = withComputerLines ? tree : game.moveList;
  const isSwitch = list.moveList === tree || list.moveList === game.moveList;
  const last = followMoves(list.moveList, shown, !isSwitch);
  if (tree !== game.moveList) list.setFolding(withComputerLines);
  board.doWithSoundsAndAnimsOff(() => {
    list.setFromMoveList(shown);
    if (last.atStart) list.jumpToBeginning();
    else list.gotoMoveId(last.id, true);
  });
}

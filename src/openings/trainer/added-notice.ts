import type { Move } from '../../chess/move.ts';
import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import { Snackbar, snackbar } from '../../ui/notices/snackbar.ts';
import type { RepertoireController } from '../control/repertoire-controller.ts';
import { numberedMoveText } from './move-text.ts';

/** Shows that a move was added to the current repertoire, with a button that removes it again. */
export function tellOfAddedMove(controller: RepertoireController, move: Move): void {
  const repertoire = controller.getCurrentRepertoire();
  if (!repertoire) return;
  const text = translateSub('{MOVE} added to {REPERTOIRE}', {
    MOVE: numberedMoveText(move),
    REPERTOIRE: repertoire.name,
  });
  const undo = () => {
    // The repertoire may have been deleted or reloaded meanwhile.
    if (!controller.setRepertoireByName(repertoire.name, true)) return;
    const position = controller.getOpeningTreeNodeFromPosition(move.toFen());
    const added = position?.children.find(({ moveNode }) => moveNode?.lalg === move.toLALG());
    if (added) controller.removeOpeningTreeBranch(added);
  };
  snackbar.showSnackBar(text, {
    actionText: translate('Undo'),
    actionHandler: undo,
    timeout: Snackbar.ERROR_TIMEOUT,
  });
}

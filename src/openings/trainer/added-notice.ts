import type { Move } from '../../chess/move.ts';
import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import { Snackbar, snackbar } from '../../ui/notices/snackbar.ts';
import type { RepertoireController } from '../control/repertoire-controller.ts';
import { numberedMoveText } from './move-text.ts';

/** Tells that a move has entered the current repertoire, and takes it out again for a user who only looked around. */
export function tellOfAddedMove(controller: RepertoireController, move: Move): void {
  const repertoire = controller.getCurrentRepertoire();
  if (!repertoire) return;
  const text = translateSub('{MOVE} added to {REPERTOIRE}', {
    MOVE: numberedMoveText(move),
    REPERTOIRE: repertoire.name,
  });
  const undo = () => {
    // Meanwhile it may have been deleted, or loaded anew.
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

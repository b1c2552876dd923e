import type { DialogElement } from '../../ui/notices/dialog.ts';

/** The open dialogs that the user sees: not one that its owner has hidden, nor one that waits in another view. */
export function dialogsInSight(): DialogElement[] {
  const dialogs = [...document.querySelectorAll<DialogElement>('ov-dialog')];
  return dialogs.filter((dialog) => !dialog.closed && !dialog.inert && dialog.getClientRects().length > 0);
}

/** Closes what the user had opened over a view before something else takes its place there. */
export function closeModalDialogs(): void {
  for (const dialog of dialogsInSight()) if (dialog.getConf().modal !== false) dialog.close();
}

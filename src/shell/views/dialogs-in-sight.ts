import type { DialogElement } from '../../ui/notices/dialog.ts';

/** The open dialogs that are visible: not those that their owners have hidden, nor those that wait in another view. */
export function dialogsInSight(): DialogElement[] {
  const dialogs = [...document.querySelectorAll<DialogElement>('ov-dialog')];
  return dialogs.filter((dialog) => !dialog.closed && !dialog.inert && dialog.getClientRects().length > 0);
}

/** Closes the dialogs that the user has opened over a view. Call it before the view shows something else. */
export function closeModalDialogs(): void {
  for (const dialog of dialogsInSight()) if (dialog.getConf().modal !== false) dialog.close();
}

import type { DialogElement } from '../../ui/notices/dialog.ts';

/** Whether the user sees an open dialog. One that belongs to a view stays open, unseen, while another view shows. */
export function isDialogInSight(): boolean {
  const dialogs = [...document.querySelectorAll<DialogElement>('ov-dialog')];
  return dialogs.some((dialog) => !dialog.closed && dialog.getClientRects().length > 0);
}

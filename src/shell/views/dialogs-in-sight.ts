import type { DialogElement } from '../../ui/notices/dialog.ts';

/** The open dialogs that the user sees. One that belongs to a view stays open, unseen, while another view shows. */
export function dialogsInSight(): DialogElement[] {
  const dialogs = [...document.querySelectorAll<DialogElement>('ov-dialog')];
  return dialogs.filter((dialog) => !dialog.closed && dialog.getClientRects().length > 0);
}

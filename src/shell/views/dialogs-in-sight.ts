import type { DialogElement } from '../../ui/notices/dialog.ts';

/** The open dialogs that are visible: not those that their owners have hidden, nor those that wait in another view. */
export function dialogsInSight(): DialogElement[] {
  const dialogs = [...document.querySelectorAll<DialogElement>('ov-dialog')];
  return dialogs.filter((dialog) => !dialog.closed && !dialog.inert && dialog.getClientRects().length > 0);
}

/** Closes the open menus. Returns false if none was open. */
export function closeMenus(): boolean {
  const menus = [...document.querySelectorAll('.ov-menu--open, .ov-fab-menu-open')].filter((menu) =>
    menu.checkVisibility(),
  );
  for (const menu of menus) menu.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  return menus.length > 0;
}

/**
 * Closes the menus and dialogs that the user has opened over a view. Call it before the view shows something else.
 */
export function closeModalDialogs(): void {
  closeMenus();
  for (const dialog of dialogsInSight()) if (dialog.getConf().modal !== false) dialog.close();
}

/** What may lie in front of the page: open menus and dialogs, the drawer, and the list of shortcuts. */
export const frontLayers = new Set<Element>();

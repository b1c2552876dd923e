/** What may lie in front of the page, in the order of opening: menus and dialogs, the drawer, and the list of shortcuts. */
export const frontLayers = new Set<Element>();

/** Adds a layer as the foremost one. Forgets those that were removed from the page without being closed. */
export function addFrontLayer(layer: Element): void {
  for (const other of frontLayers) if (other === layer || !other.isConnected) frontLayers.delete(other);
  frontLayers.add(layer);
}

/**
 * Gives the foremost layer the keys that are pressed while nothing has the focus, as after the focused button has gone.
 * Otherwise a board behind a dialog would take them, and Escape would do nothing in Safari.
 */
function keyPressed(event: KeyboardEvent): void {
  const front = event.target === document.body && [...frontLayers].findLast((layer) => layer.checkVisibility());
  if (!front) return;
  event.stopPropagation();
  if (event.key === 'Escape' && 'CloseWatcher' in window) return; // the browser then closes the layer, as at "Back"
  if (!front.dispatchEvent(new KeyboardEvent('keydown', event))) event.preventDefault();
}

globalThis.window?.addEventListener('keydown', keyPressed, true);

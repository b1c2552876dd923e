/**
 * Tells the editor at once where a tap has put the cursor. The browser does so only some frames later. If the text or
 * the selection changed in between, the cursor would jump back.
 */
export const noticeCursor = () => document.dispatchEvent(new Event('selectionchange'));

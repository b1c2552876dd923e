/**
 * Tells the editor at once where a tap has put the cursor. The browser does so only some frames later, and whatever
 * changes the text or the selection in between would put the cursor back.
 */
export const noticeCursor = () => document.dispatchEvent(new Event('selectionchange'));

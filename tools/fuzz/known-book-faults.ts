// Faults that the books still have. The simulated users avoid them, because almost every seed would end with them.
// Delete each constant together with its fault.

/** Enter and Backspace can delete a problem or game beside the cursor. */
export const DO_KEYS_DELETE_BLOCKS = true;
/** Whoever turns back in the study mode is thrown forward again on another device that was further. */
export const IS_STUDENT_THROWN_FORWARD = true;
/** A reader's place isn't sent again if it was lost with the connection. */
export const ARE_LOST_PLACES_FORGOTTEN = true;
/** After a new start, the service doesn't know which text a device shows, and takes its places for those of the new one. */
export const ARE_PLACES_WRONG_AFTER_RESTART = true;
/** If the book has changed, a reader who comes back and scrolls before the new text arrives is thrown back. */
export const IS_HASTY_READER_THROWN_BACK = true;

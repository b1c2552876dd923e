// Faults that the books still have. The simulated users avoid them, because almost every seed would end with them.
// Delete each constant together with its fault.

/** Enter and Backspace can delete a problem or game beside the cursor. */
export const DO_KEYS_DELETE_BLOCKS = true;

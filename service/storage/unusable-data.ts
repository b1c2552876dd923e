/** Thrown if the data can't be used. The message names the file, and says what to do. */
export class UnusableData extends Error {}

/** The data can't be used. The message says which file is meant, and what to do. */
export class UnusableData extends Error {}

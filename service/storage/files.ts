/** Stores content that is too large for the records: everybody would wait while it is written there. */
export interface Files {
  /** Rejects if there is no file of this name. */
  read(name: string): Promise<Uint8Array>;
  /**
   * Stores a file under a random name. Once it is safe, `note` writes the name into a record. If either fails, the file
   * is deleted.
   */
  add<Result>(content: Uint8Array, note: (name: string) => Result): Promise<Result>;
}

/** Keeps files in memory, until the service ends. */
export function filesInMemory(): Files {
  const files = new Map<string, Uint8Array>();
  return {
    read: async (name) => files.get(name) ?? Promise.reject(new Error(`There is no file ${name}.`)),
    add: async (content, note) => {
      const name = crypto.randomUUID();
      files.set(name, content);
      return note(name);
    },
  };
}

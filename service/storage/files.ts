/** Stores content that is too large for the records: everybody would wait while it is written there. */
export interface Files {
  /** Resolves with the content, which is read as fast as it is taken. Rejects if there is no file of this name. */
  read(name: string): Promise<AsyncIterable<Uint8Array>>;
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
    read: async (name) => {
      const content = files.get(name);
      if (!content) throw new Error(`There is no file ${name}.`);
      return (async function* () {
        yield content;
      })();
    },
    add: async (content, note) => {
      const name = crypto.randomUUID();
      files.set(name, content);
      return note(name);
    },
  };
}

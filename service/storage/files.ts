/** What is so large that everybody would wait while it is written among the records. */
export interface Files {
  /** Fails when there is none of this name. */
  read(name: string): Promise<Uint8Array>;
  /** Once nothing can lose the new file, `note` writes its name into a record. If either fails, the file is gone. */
  add<Result>(content: Uint8Array, note: (name: string) => Result): Promise<Result>;
}

/** Keeps files until the service ends. */
export function filesInMemory(): Files {
  const files = new Map<string, Uint8Array>();
  return {
    read: async (name) => files.get(name) ?? Promise.reject(new Error(`There is no file ${name}.`)),
    add: async (content, note) => {
      const name = `${files.size}`;
      files.set(name, content);
      return note(name);
    },
  };
}

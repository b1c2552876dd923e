import { randomUUID } from 'node:crypto';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** What is so large that everybody would wait while it is written among the records. */
export interface Files {
  /** Fails when there is none of this name. */
  read(name: string): Promise<Uint8Array>;
  /** Once nothing can lose the new file, `note` writes its name into a record. If either fails, the file is gone. */
  add<Result>(content: Uint8Array, note: (name: string) => Result): Promise<Result>;
}

/** Keeps files in a folder, which begins with the first one; without a folder they end with the service. */
export function openFiles(folder?: string): Files {
  return folder === undefined ? filesInMemory() : filesIn(folder);
}

function filesInMemory(): Files {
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

function filesIn(folder: string): Files {
  return {
    read: (name) => readFile(join(folder, name)),
    add: async (content, note) => {
      // Never one that there was: a database that has been moved away may still need its files.
      const name = randomUUID();
      const file = join(folder, name);
      await mkdir(folder, { recursive: true, mode: 0o700 });
      try {
        await writeFile(file, content, { mode: 0o600, flush: true });
        return note(name);
      } catch (error) {
        await rm(file, { force: true });
        throw error;
      }
    },
  };
}

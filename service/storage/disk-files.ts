import { randomUUID } from 'node:crypto';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Files } from './files.ts';

/** Keeps files in a folder, which begins with the first one. */
export function filesIn(folder: string): Files {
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

import { randomUUID } from 'node:crypto';
import { existsSync, readdirSync, rmSync } from 'node:fs';
import { mkdir, open, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Files } from './files.ts';

/** The end of a file's name while it is being written. */
const UNFINISHED = '.new';

/** Stores files in a folder, which is created with the first one. */
export function filesIn(folder: string): Files {
  // Deletes the unfinished files of a service that was killed. Finished ones stay: a database that has been moved away
  // may still need them.
  const left = existsSync(folder) ? readdirSync(folder).filter((name) => name.endsWith(UNFINISHED)) : [];
  for (const name of left) rmSync(join(folder, name));
  return {
    read: async (name) => (await open(join(folder, name))).createReadStream(),
    add: async (content, note) => {
      const name = randomUUID(); // never a name that was used before, for the same reason
      const file = join(folder, name);
      await mkdir(folder, { recursive: true, mode: 0o700 });
      try {
        await writeFile(file + UNFINISHED, content, { mode: 0o600, flush: true });
        await rename(file + UNFINISHED, file);
        return note(name);
      } catch (error) {
        await Promise.all([file, file + UNFINISHED].map((each) => rm(each, { force: true })));
        throw error;
      }
    },
  };
}

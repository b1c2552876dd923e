import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, statSync } from 'node:fs';
import { basename, dirname, join, resolve } from 'node:path';
import { DatabaseSync } from '@photostructure/sqlite';
import { MINUTE } from '../../src/foundation/time/units.ts';
import { checkRecords } from './check-records.mjs';

/** How the folders begin into which damaged files are moved. */
const ASIDE = 'damaged-';
const PICTURES = 'book-images';

/**
 * Whether a database is gone that was there before, because something is left of it or beside it. A file without content
 * counts as gone, too: a power failure can leave one. In place of either, SQLite would begin an empty database, whose copy
 * would soon replace that of the lost one.
 */
export function isLost(file: string, copy: string): boolean {
  const traces = [basename(copy), `${basename(file)}-wal`, PICTURES];
  const isLeft = readdirSync(dirname(file)).some((name) => traces.includes(name) || name.startsWith(ASIDE));
  // Looks for the file only now. Another service that is just creating the database writes the file before the log.
  return isLeft && !(existsSync(file) && statSync(file).size > 0);
}

/**
 * How many pages the log of a database holds, up to the last one that completes a change. SQLite reads only those before
 * the first damaged page, without an error.
 */
export function countLogged(log: string): number {
  const content = existsSync(log) ? readFileSync(log) : Buffer.alloc(0);
  if (content.length < 32) return 0;
  const size = 24 + content.readUInt32BE(8);
  let sums = content.subarray(24, 32);
  let count = 0;
  for (let i = 1; 32 + i * size <= content.length; i++) {
    const page = content.subarray(32 + (i - 1) * size, 32 + i * size);
    // When SQLite begins the log anew, it leaves the old pages, which have another mark than the beginning.
    const isCurrent = page.subarray(8, 16).equals(content.subarray(16, 24));
    if (isCurrent && page.readUInt32BE(4) > 0 && isWhole(page, sums)) count = i;
    sums = page.subarray(16, 24);
  }
  return count;
}

/**
 * Whether a page of the log was written to its end. SQLite writes its header first, and the service may have been killed
 * then. `sums` are the checksums of the page before, from which those of this page were calculated.
 */
function isWhole(page: Buffer, sums: Buffer): boolean {
  let [a, b] = [sums.readUInt32BE(0), sums.readUInt32BE(4)];
  const content = Buffer.concat([page.subarray(0, 8), page.subarray(24)]);
  const words = new Uint32Array(Uint8Array.from(content).buffer);
  for (let i = 0; i < words.length; i += 2) {
    a = (a + (words[i] as number) + b) >>> 0;
    b = (b + (words[i + 1] as number) + a) >>> 0;
  }
  return a === page.readUInt32BE(16) && b === page.readUInt32BE(20);
}

/**
 * Moves what is left of a damaged database into a folder of its own, and returns what to tell the user. If its log stayed,
 * SQLite would write that over the copy that takes its place.
 */
export function rescue(file: string, copy: string): string {
  const left = ['-journal', '-wal', '-shm', ''].map((end) => file + end).filter((name) => existsSync(name));
  if (left.length === 0) return `${file} is missing.\n${wayOn(file, copy)}`;
  const aside = join(dirname(file), ASIDE + new Date().toISOString().slice(0, 19).replaceAll(':', '-'));
  try {
    mkdirSync(aside, { mode: 0o700 });
    // The database comes last. If it can't be moved, the next start tries again.
    for (const name of left) renameSync(name, join(aside, basename(name)));
  } catch (error) {
    return `${file} is damaged, and can't be moved away (${(error as Error).message}). Mend that, and start again.`;
  }
  return `${file} was damaged, and is in ${aside} now.\n${wayOn(file, copy)}`;
}

function wayOn(file: string, copy: string): string {
  const anew = 'To begin anew, name another folder by --data.';
  const made = checkCopy(copy);
  if (!made) return `There is no good copy of it.\n${anew}`;
  const date = made.toLocaleString('en-GB', { dateStyle: 'long', timeStyle: 'short' });
  const [folder, name, newName] = [resolve(dirname(file)), basename(copy), basename(file)];
  return `To go on with its copy of ${date}, open the folder ${folder}, rename ${name} to ${newName}, and start again.\n${anew}`;
}

/** Returns the time at which a copy was made, from its content. Undefined if it is missing or damaged. */
function checkCopy(copy: string): Date | undefined {
  if (!existsSync(copy)) return undefined;
  try {
    const database = new DatabaseSync(copy, { readOnly: true });
    try {
      checkRecords(database);
      const { user_version: minutes } = database.prepare('PRAGMA user_version').get() as { user_version: number };
      return new Date(minutes * MINUTE);
    } finally {
      database.close();
    }
  } catch {
    return undefined;
  }
}

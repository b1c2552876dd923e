import { cpSync, readdirSync, rmSync, statSync, utimesSync } from 'node:fs';
import { join } from 'node:path';

const DAY_MS = 86_400_000;

/**
 * Moves a new build to the folder of the last one. Pages that are open meanwhile load more of their code later. So the
 * files of the last build stay, and those that were replaced in the day before it, unless `keepsOld` is false.
 */
export function replaceBuild(newBuild: string, folder: string, keepsOld = true): void {
  const timeOf = (...path: string[]) => statSync(join(...path), { throwIfNoEntry: false })?.mtimeMs;
  const lastBuild = timeOf(folder, 'index.html') ?? 0;
  const oldest = keepsOld ? lastBuild - DAY_MS : Number.POSITIVE_INFINITY;
  const start = Date.now() / 1000 - 2; // a file's time may be rounded down, by up to 2 s
  cpSync(newBuild, folder, { recursive: true });
  for (const name of readdirSync(folder, { recursive: true }).map(String)) {
    if (timeOf(newBuild, name) !== undefined) continue;
    const path = join(folder, name);
    const time = timeOf(path) ?? 0;
    if (time < oldest) rmSync(path, { recursive: true, force: true });
    else if (time >= lastBuild) utimesSync(path, start - 1, start - 1); // tells the next builds when it was replaced
  }
  utimesSync(join(folder, 'index.html'), start, start); // no other file of this build is older
  rmSync(newBuild, { recursive: true });
}

import { cpSync, readdirSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';

const DAY_MS = 86_400_000;

/**
 * Moves a new build to the folder of the last one. Pages that are open meanwhile load more of their code later. So the
 * files of the last build stay, and those of the day before it, unless `keepsOld` is false.
 */
export function replaceBuild(newBuild: string, folder: string, keepsOld = true): void {
  const timeOf = (...path: string[]) => statSync(join(...path), { throwIfNoEntry: false })?.mtimeMs;
  const lastBuild = timeOf(folder, 'index.html') ?? 0;
  const oldest = keepsOld ? lastBuild - DAY_MS : Number.POSITIVE_INFINITY;
  cpSync(newBuild, folder, { recursive: true });
  for (const name of readdirSync(folder, { recursive: true }).map(String)) {
    const isNew = timeOf(newBuild, name) !== undefined;
    if (!isNew && (timeOf(folder, name) ?? 0) < oldest) rmSync(join(folder, name), { recursive: true, force: true });
  }
  rmSync(newBuild, { recursive: true });
}

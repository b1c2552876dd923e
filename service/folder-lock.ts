import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Another process has the folder. The message says what to do. */
export class FolderInUse extends Error {}

/**
 * Takes a data folder for this process, and gives the function that frees it. Fails while another process has it: each
 * would write over the other's data. The lock of a process that was killed counts for nothing.
 */
export function lockFolder(folder: string): () => void {
  const file = join(folder, 'service.pid');
  const owner = existsSync(file) ? Number(readFileSync(file, 'utf8')) : 0;
  if (owner > 0 && owner !== process.pid && isRunning(owner)) {
    throw new FolderInUse(`Process ${owner} uses these data. End it, or delete ${file} if it is no service.`);
  }
  writeFileSync(file, String(process.pid));
  return () => rmSync(file, { force: true });
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0); // signal 0 only asks
  } catch {
    return false;
  }
}

import { fork } from 'node:child_process';
import { once } from 'node:events';

export const nameOf = (user: number) => `player${user}`;

/**
 * Fills a data folder for the service, in a process of its own. Each user has tried a problem an hour, and has played,
 * tagged and commented. Resolves with the session ids of all users.
 */
export async function fillFolder(folder: string, userCount: number, attemptCount: number): Promise<string[]> {
  const filling = fork('tools/fill-folder.ts', [folder, `${userCount}`, `${attemptCount}`], {
    execArgv: ['--import', 'tsx'],
  });
  const [sids] = await once(filling, 'message');
  return sids;
}

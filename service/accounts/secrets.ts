import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import type { Client } from '../limits/turns.ts';
import { WorkLimit } from '../limits/work-limit.ts';

const derive = promisify<string, string, number, Buffer>(scrypt);
/** Node hashes in the threads that also read files. With more hashes at once, the app's pictures would have to wait. */
const hashing = new WorkLimit(2);
/** How many passwords of one client may wait: about two seconds of work, or several classes of a school. */
const MAX_WAITING = 100;

/** Whether too many passwords of a client are waiting. Check this before accepting another one. */
export const isBusy = (client: Client): boolean => hashing.waitingOf(client) >= MAX_WAITING;

/** Normalizes the password, because keyboards write the same accented letter in different ways. */
const hash = (password: string, salt: string, client: Client): Promise<Buffer> =>
  hashing.do(() => derive(password.normalize(), salt, 32), client);

/** A random text that nobody can guess, for session ids and the codes in links. */
export const randomCode = (): string => randomBytes(16).toString('hex');

/** The hash under which a code's record is stored. The code can't be found out from it. */
export const fingerprint = (code: string): string => createHash('sha256').update(code).digest('hex');

/** Resolves with the salt and hash that are stored in place of a password. */
export async function protect(password: string, client = ''): Promise<string> {
  const salt = randomCode();
  return `${salt}:${(await hash(password, salt, client)).toString('hex')}`;
}

/** Whether `protect` made the kept text from this password. */
export async function matches(password: string, kept: string, client: Client): Promise<boolean> {
  const [salt = '', expected] = kept.split(':');
  return !!expected && timingSafeEqual(await hash(password, salt, client), Buffer.from(expected, 'hex'));
}

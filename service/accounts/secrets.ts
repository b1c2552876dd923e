import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { WorkLimit } from '../work-limit.ts';

const derive = promisify<string, string, number, Buffer>(scrypt);
/** Hashes use the threads that read the app's files, too: more at once, and a picture would wait for them. */
const hashing = new WorkLimit(2);
/**
 * A second's work or two. Anybody can fill the places of newcomers: beyond them there are some for users, and more for
 * those who are known by their device or the code of a mail.
 */
const MOST_WAITING = { newcomer: 40, user: 60, known: 80 };

/** Whether too many passwords wait already. Ask it before you take one from anybody. */
export const isBusy = (who: keyof typeof MOST_WAITING): boolean => hashing.waiting >= MOST_WAITING[who];

/** Keyboards write the same accented letter in different ways. */
const hash = (password: string, salt: string): Promise<Buffer> =>
  hashing.do(() => derive(password.normalize(), salt, 32));

/** A text that nobody can guess: a session's id, the code of a link. */
export const randomCode = (): string => randomBytes(16).toString('hex');

/** What is kept in a code's place: it finds the code's record, and is worth nothing to whoever reads the data. */
export const fingerprint = (code: string): string => createHash('sha256').update(code).digest('hex');

/** What is kept in a password's place: a salt and a hash. */
export async function protect(password: string): Promise<string> {
  const salt = randomCode();
  return `${salt}:${(await hash(password, salt)).toString('hex')}`;
}

/** Whether `protect` made the kept text from this password. */
export async function matches(password: string, kept: string): Promise<boolean> {
  const [salt = '', expected] = kept.split(':');
  return !!expected && timingSafeEqual(await hash(password, salt), Buffer.from(expected, 'hex'));
}

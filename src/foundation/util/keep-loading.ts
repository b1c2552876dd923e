import { Logger } from '../logger.ts';
import { HOUR } from '../time/units.ts';

const log = new Logger('files');
const FIRST_PAUSE_MS = 5000;
/** Browsers don't wait at all if a pause is longer than 24 days. */
const MAX_PAUSE_MS = HOUR;

/**
 * Loads a file that the page asks for only once, again and again until it comes. Each pause is twice as long as the one
 * before, up to an hour, because the file may be gone for good. It ends when the phone is online again. Gives up, and
 * resolves with undefined, when the file is no longer wanted.
 */
export async function keepLoading<Loaded>(
  load: () => Promise<Loaded>,
  isWanted = () => true,
): Promise<Loaded | undefined> {
  for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(2 * pause, MAX_PAUSE_MS)) {
    try {
      return await load();
    } catch (error) {
      log.warn(error, 'tries again later');
    }
    await connectionOr(pause);
    if (!isWanted()) return undefined;
  }
}

/** Resolves after a pause, or as soon as the phone is online again. */
export async function connectionOr(pauseMs: number): Promise<void> {
  const life = new AbortController();
  await new Promise((done) => {
    setTimeout(done, pauseMs);
    globalThis.window?.addEventListener('online', done, { signal: life.signal });
  });
  life.abort();
}

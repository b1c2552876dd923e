import { MINUTE } from '../time/units.ts';

/** The longest wait for the latest page, in ms: a phone in a tunnel gets no answer at all. */
const PATIENCE = 3000;

/**
 * Whether a new release has taken the place of the one that this page belongs to: what the page hasn't loaded yet is
 * gone then. False when nobody can tell.
 */
export async function isReplaced(): Promise<boolean> {
  const own = document.querySelector('script[type=module]')?.getAttribute('src');
  if (!import.meta.env.PROD || !own) return false;
  try {
    // Under this address the phone keeps none for a start without a line.
    const request = { cache: 'no-store', signal: AbortSignal.timeout(PATIENCE) } as const;
    const latest = await fetch('/index.html?latest', request).then((reply) => reply.text());
    return latest.includes(' src="/assets/') && !latest.includes(own); // a network's own login page is no release
  } catch {
    return false;
  }
}

/**
 * Whether the page may start anew by itself: the user has written into no field, no part of the page objects, and it
 * hasn't just done so in vain. Whatever stands between phone and service may have the old page for a while.
 */
export function canReload(): boolean {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (start?.type === 'reload' && performance.now() < MINUTE) return false;
  const fields = document.querySelectorAll<HTMLInputElement>('textarea, input:not([type=checkbox], [type=radio])');
  const hasTyped = [...fields].some(({ value, defaultValue }) => value !== defaultValue);
  return !hasTyped && window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
}

import { MINUTE } from '../time/units.ts';

/** A phone in a tunnel gets no answer at all. */
const ANSWER_LIMIT_MS = 3000;

/**
 * Whether a new release has replaced the one that this page belongs to. The code that the page hasn't loaded yet is
 * then gone. False if that can't be found out.
 */
export async function isReplaced(): Promise<boolean> {
  if (!import.meta.env.PROD) return false;
  const { pathname: own } = new URL(import.meta.url); // this file is a part of the app's start script
  try {
    // The query keeps `public/offline.js` from answering with the start page that it has stored.
    const request = { cache: 'no-store', signal: AbortSignal.timeout(ANSWER_LIMIT_MS) } as const;
    const latest = await fetch('/index.html?latest', request).then((reply) => reply.text());
    return latest.includes('<mobile-ui') && !latest.includes(own); // a network's own login page is no release
  } catch {
    return false;
  }
}

/**
 * Whether the page may reload by itself: the user has typed nothing, no "beforeunload" handler objects, and it hasn't
 * just reloaded in vain. A cache on the way to the service may return the old page for a while.
 */
export function canReload(): boolean {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (start?.type === 'reload' && performance.now() < MINUTE) return false;
  const fields = document.querySelectorAll<HTMLInputElement>('textarea, input:not([type=checkbox], [type=radio])');
  const hasTyped = [...fields].some(({ value, defaultValue }) => value !== defaultValue);
  return !hasTyped && window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
}

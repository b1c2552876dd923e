/**
 * Reloads the page if the browser has shown the stored start page in its place. Call it when the service answers again.
 * Returns whether the page is reloaded. The stored page is recognised by `isapp` at an address other than its own.
 * Throws if the page has already been reloaded in vain.
 */
export function leaveForWantedPage(shell: Element): boolean {
  const isFirst = ['/', '/index.html'].includes(window.location.pathname);
  if (isFirst || !shell.hasAttribute('isapp') || !navigator.serviceWorker?.controller) return false;
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (start?.type === 'reload') throw new Error('the page that was asked for is missing');
  window.location.reload();
  return true;
}

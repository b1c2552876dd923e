import { requestStartData } from './load-data.ts';

const START_PAGE = '/index.html';

/** Starts the app anew. Not by a reload: the address is that of a view, which the phone has no file for. */
export function restartApp(): void {
  leaveFor(START_PAGE);
}

/** Opens the page again as soon as the service answers. A phone that knows of no line looks for one more often. */
export function restartWhenAnswered(): void {
  const ask = () => requestStartData().then(() => window.location.reload(), restartWhenAnswered);
  setTimeout(ask, navigator.onLine ? 5000 : 1000);
}

/** Goes on after a login: with the page of the web site whose link led to it, else with the app, at a view of it. */
export function goOnLoggedIn(view: string): void {
  const [start] = performance.getEntriesByType('navigation');
  const wasLinked = start && new URL(start.name).pathname === '/login-register';
  const isOurs = document.referrer.startsWith(`${window.location.origin}/`);
  leaveFor(wasLinked && isOurs ? document.referrer : `${START_PAGE}#${view}`);
}

/** "Back" then leads past the login form, which has nothing for whoever is signed in. */
function leaveFor(page: string): void {
  // "Back" may bring this page to life again, with a user who has logged out or a password that was typed.
  window.addEventListener('pageshow', ({ persisted }) => {
    if (persisted) window.location.replace(START_PAGE);
  });
  window.location.replace(page);
}

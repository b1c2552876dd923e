import { requestStartData } from './load-data.ts';

const START_PAGE = '/index.html';

let isLeaving = false;

/** Restarts the app. A reload wouldn't do: the address is that of a view, for which the phone has no file. */
export function restartApp(): void {
  leaveFor(START_PAGE);
}

/** Restarts the app, and opens the view with this address. */
export function restartWith(view: string): void {
  leaveFor(`${START_PAGE}#${view}`);
}

/** Restarts a page at the same view, for a guest who has logged in elsewhere, such as in another tab. */
export function restartHere(): void {
  if (isLeaving) return; // the login was on this page
  const view = window.location.pathname.replace(/-info$/, ''); // there are no details yet
  if (document.querySelector('mobile-ui')) restartWith(view);
  else window.location.reload();
}

/** Reloads the page as soon as the service answers. Tries more often while the device is offline. */
export function restartWhenAnswered(): void {
  const ask = () => requestStartData().then(() => window.location.reload(), restartWhenAnswered);
  setTimeout(ask, navigator.onLine ? 5000 : 1000);
}

/** Goes on after a login. Opens the page of the web site that has linked to the login, or else the app's first view. */
export function goOnLoggedIn(): void {
  const [start] = performance.getEntriesByType('navigation');
  const wasLinked = start && new URL(start.name).pathname === '/login-register';
  const isOurs = document.referrer.startsWith(`${window.location.origin}/`);
  if (wasLinked && isOurs) leaveFor(document.referrer);
  else restartApp();
}

/** Replaces the page, so that "Back" skips the login form. */
function leaveFor(page: string): void {
  isLeaving = true;
  // "Back" may restore this page with a user who has logged out, or with a typed password.
  window.addEventListener('pageshow', ({ persisted }) => {
    if (persisted) window.location.replace(START_PAGE);
  });
  window.location.replace(page);
  // If only the part after "#" was another one, nothing loads by itself.
  if (window.location.href === new URL(page, window.location.href).href) window.location.reload();
}

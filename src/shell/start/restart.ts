const START_PAGE = '/index.html';

/** Starts the app anew. Not by a reload: the address is that of a view, which the phone has no file for. */
export function restartApp(): void {
  leaveFor(START_PAGE);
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

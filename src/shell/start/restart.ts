const START_PAGE = '/index.html';

/** Starts the app anew. Not by a reload: the address is that of a view, which the phone has no file for. */
export function restartApp(): void {
  // "Back" may bring this page to life again, with a user who has logged out or a password that was typed.
  window.addEventListener('pageshow', ({ persisted }) => {
    if (persisted) window.location.replace(START_PAGE);
  });
  window.location.assign(START_PAGE);
}

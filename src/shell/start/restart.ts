/** Starts the app anew. Not by a reload: the address is that of a view, which the phone has no file for. */
export function restartApp(): void {
  window.location.assign('/index.html');
}

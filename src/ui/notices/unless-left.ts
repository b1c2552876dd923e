/**
 * Wraps a function that opens a dialog once its code has loaded. It does nothing if the page has another address by
 * then: the dialog would cover another view, where the user may be solving a problem.
 */
export function unlessLeft<Args extends unknown[]>(open: (...args: Args) => void): (...args: Args) => void {
  const { pathname } = window.location;
  return (...args) => {
    if (window.location.pathname === pathname) open(...args);
  };
}

/** Whether the web site's pages lead to an address of the app. The app would begin with its home view, whatever the address. */
export function isLinkedView(pathname: string): boolean {
  const views = [
    /^\/(chess-problems|chess-endgame-problems|chess-(tactics|endgames)\/set)\/\d/,
    /^\/(opening-training|play-chess-online\/game)\/./,
    /^\/login-register$/,
  ];
  return views.some((view) => view.test(pathname));
}

/** The start page for an address: the web site's, or the app's. The app itself has "/chess-statistics". */
export function startPage(pathname: string): string {
  return /^\/(stats|chess-books|chess-motifs|blog|windows)(\/|$)|^\/chess-statistics\/./.test(pathname)
    ? 'site.html'
    : 'index.html';
}

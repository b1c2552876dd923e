import { extname } from 'node:path';

/** Whether an address is that of a view or a page, and not of a file. Players and repertoires may have names such as "dr.who". */
export function isPage(pathname: string): boolean {
  return !extname(pathname) || /^\/(stats|chess-statistics|opening-training)\//.test(pathname);
}

/** The start page for an address: the web site's, or the app's. The app itself has "/chess-statistics". */
export function startPage(pathname: string): string {
  return /^\/(stats|chess-books|chess-motifs|blog|windows)(\/|$)|^\/chess-statistics\/./.test(pathname)
    ? 'site.html'
    : 'index.html';
}

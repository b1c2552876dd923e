import { extname } from 'node:path';

/** Whether an address is that of a view or a page, not of a file. Names in it can have a dot, such as "dr.who". */
export function isPage(pathname: string): boolean {
  return !extname(pathname) || /^\/(stats|chess-statistics|opening-training)\//.test(pathname);
}

/** The file of the start page for an address: the web site's or the app's, which has "/chess-statistics" itself. */
export function startPage(pathname: string): string {
  return /^\/(stats|chess-books|chess-motifs|blog|windows)(\/|$)|^\/chess-statistics\/./.test(pathname)
    ? 'site.html'
    : 'index.html';
}

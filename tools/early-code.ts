import type { Rolldown } from 'vite';

/** The code of the views that links and searches lead to, by start page and by the first word of their addresses. */
const FIRST_VIEWS: Record<string, Record<string, string[]>> = {
  '/index.html': {
    'chess-tactics': ['src/problems/chess-tactics.ts'],
    'chess-problems': ['src/problems/chess-tactics.ts'],
  },
  '/site.html': { 'chess-books': ['src/books/root/chess-books.ts'], blog: ['src/shell/blog/blog.ts'] },
};

/**
 * A script for a start page. It requests the code of the view that is opened, together with the start script, which
 * would only ask for it after another round trip. All other views work without an entry here.
 */
export function requestEarly(startPage: string, bundle: Rolldown.OutputBundle): string {
  const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
  const files = Object.entries(FIRST_VIEWS[startPage] ?? {}).map(([view, modules]) => {
    const isNamed = (id: string) => modules.some((module) => id.endsWith(module));
    const entries = chunks.filter(({ moduleIds }) => moduleIds.some(isNamed));
    return [view, filesOf(entries, chunks)];
  });
  return `
  {
    // On a first visit, the tactics begin with a dialog. It needs only the start script, which would come later beside more.
    const isDialogFirst = /^.chess-tactics.?$/.test(location.pathname) && !navigator.serviceWorker?.controller;
    const files = ${JSON.stringify(Object.fromEntries(files))}[location.pathname.split('/')[1]] ?? [];
    for (const file of isDialogFirst ? [] : files) {
      const kind = file.endsWith('.css') ? { rel: 'preload', as: 'style' } : { rel: 'modulepreload' };
      document.head.append(Object.assign(document.createElement('link'), kind, { href: '/' + file, crossOrigin: '' }));
    }
  }
`;
}

/**
 * The scripts and style sheets of chunks, and of all that these import. The start script is among them. Otherwise it would
 * be requested after them all, and browsers only load six files at a time from a server without HTTP/2.
 */
function filesOf(entries: Rolldown.OutputChunk[], chunks: Rolldown.OutputChunk[]): string[] {
  const needed = new Set(entries);
  for (const { imports } of needed) {
    for (const chunk of chunks) if (imports.includes(chunk.fileName)) needed.add(chunk);
  }
  return [...needed].flatMap(({ fileName, viteMetadata }) => [fileName, ...(viteMetadata?.importedCss ?? [])]);
}

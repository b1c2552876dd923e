import { html } from '../../src/foundation/markup.ts';
import type { ScreenFinder } from './site-screens.ts';

/** The views and sections that somebody may search for: their titles and descriptions, by the start of the address. */
const PAGES: Record<string, [title: string, description: string]> = {
  'chess-tactics': [
    'Chess Tactics',
    'Find the best move: chess problems that fit your rating, with a new one after each.',
  ],
  'chess-endgames': ['Chess Endgames', 'Win or hold endgames against perfect play, and see which moves were right.'],
  'opening-training': [
    'Opening Training',
    'Build your own opening repertoire, and train its moves until you know them.',
  ],
  'guess-the-move': ['Guess the Move', 'Play through games of masters, and guess each of their moves.'],
  'play-chess-online': ['Play chess online', 'Play live or correspondence chess against people and computer players.'],
  'analysis-board': ['Analysis board', 'Analyse any chess position with an engine, and load or save games as PGN.'],
  'game-analysis': ['Game analysis', 'Load a chess game, and see where it was won and lost.'],
  'chess-books': ['Books', 'Interactive chess books: play every move on the board, and train what you have read.'],
  'chess-motifs': ['Motifs', 'The motifs of chess tactics, such as fork, pin and sacrifice, explained with examples.'],
  blog: ['Blog', 'Short articles about solving, playing and learning chess.'],
};

/** Search engines show no more of a description. */
const MAX_LENGTH = 300;

/**
 * Writes the title and the description of an address into its page, for search engines and for programs that show links.
 * Both are in English, like the whole page before its script has loaded the user's language.
 */
export function describePage(page: string, pathname: string, find: ScreenFinder): string {
  const [, start = ''] = pathname.split('/');
  if (!Object.hasOwn(PAGES, start)) return page;
  const [section, description] = PAGES[start] as [string, string];
  const { title, summary } = find(pathname) ?? {};
  const head = html`<title>${[title, section, 'Deriri'].filter(Boolean).join(' – ')}</title>
<meta name="description" content="${(summary || description).slice(0, MAX_LENGTH)}">`;
  return page.replace(/<title>.*?<meta name="description"[^>]*>/s, () => String(head));
}

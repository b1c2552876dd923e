import { chapter, game, p, problem, titlePage } from '../../service/books/writing.ts';
import { readMasterGames } from '../../service/masters/master-games.ts';
import type { BookJson } from '../../src/books/contracts.ts';
import { bookSchema } from '../../src/books/document/book-schema.ts';
import { readMoves } from '../../src/chess/test-games.ts';
import { randomTimeId } from '../../src/foundation/util/ids.ts';

/** The text of the first page. */
export const COVER = '§cover';
export const CHAPTERS = 5;
const WORDS = 'There is more to say about this position than fits on a page. '.repeat(4);

/**
 * A book whose titles and paragraphs all begin with their own mark. Each of its problems has the rook on another file. The
 * moves of its games can be guessed.
 */
export function sampleBook(title = 'Notes') {
  let marks = 0;
  const mark = () => `§${marks++}.`;
  const text = () => p(`${mark()} **Remember:** ${WORDS}`);
  const { moves = '' } = readMasterGames().find(({ title }) => title === 'Immortal Game') ?? {};
  const pages = Array.from({ length: CHAPTERS }, (_, i) => {
    const mate = problem(mark(), `6k1/5ppp/8/8/8/8/8/${i || ''}R${6 - i}K w - - 0 1`, `1. R${'abcde'[i]}8#`);
    const blocks = [mate, game(mark(), `${moves} *`, 'white')].map((block) =>
      block.type.create({ ...block.attrs, 'data-uuid': randomTimeId() }, block.content),
    );
    return chapter(mark(), text(), text(), ...blocks, text());
  });
  return bookSchema.node('doc', null, bookSchema.node('book', null, [titlePage(title, p(COVER)), ...pages])).toJSON();
}

/** The titles and paragraphs of a book. */
export function textsOf(book: BookJson): string[] {
  const texts: string[] = [];
  bookSchema.nodeFromJSON(book).descendants(({ isTextblock, type, textContent }) => {
    const hasMoves = type.name.startsWith('move_list');
    if (isTextblock && !hasMoves && textContent) texts.push(textContent);
    return !hasMoves;
  });
  return texts;
}

/** The bold words of a book. */
export function boldOf(book: BookJson): string[] {
  const texts: string[] = [];
  bookSchema.nodeFromJSON(book).descendants((node) => {
    if (node.marks.some(({ type }) => type.name === 'strong')) texts.push(node.text ?? '');
  });
  return texts;
}

/** The moves of a game, such as "e2e4 e7e5". */
export const movesIn = (pgn: string): string => readMoves(pgn).getLalgArray().join(' ');

/** The moves of all problems and games in a book, by their ids. */
export function gamesOf(book: BookJson): Map<string, string> {
  const games = new Map<string, string>();
  bookSchema.nodeFromJSON(book).descendants(({ attrs, lastChild }) => {
    if (attrs['data-uuid'] && lastChild) games.set(attrs['data-uuid'], movesIn(lastChild.textContent));
  });
  return games;
}

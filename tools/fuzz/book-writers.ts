import type { Node } from 'prosemirror-model';
import { allNodes } from '../../src/chess/move-list-search.ts';
import { type Dice, oneOf, readGame, seeded, weighted } from '../../src/chess/test-games.ts';
import { importBook, someEdit } from './book-edits.ts';
import { book, game, paragraph, SharedBook, Writer } from './shared-book.ts';

/** Letters and moves that are missing from a book, or there twice. */
interface Faults {
  lost: string[];
  doubled: string[];
}

/** The first letter that is typed. Each later one has the next character code. */
const FIRST_LETTER = 0x4e00;

/** What happens between two edits, with its frequency. */
const EVENTS: [number, (writer: Writer, shared: SharedBook, dice: Dice) => unknown][] = [
  [220, (writer, _, dice) => writer.deliver(dice(3))],
  [32, (writer) => writer.reconnect()],
  [30, (writer) => writer.compose(false)],
  [10, (writer) => writer.compose(true)],
  [3, (writer) => writer.cut()],
  [3, (writer) => writer.renewPage()],
  [1, (_, shared) => shared.restart()],
];
const ALL = weighted(EVENTS);

/**
 * Lets two or three people write one book, with late and lost messages, lost connections, pages that are closed and a
 * service that is killed. Throws if they don't all end with the service's document, or if a game can't be read any more.
 */
export function writeTogether(seed: number, edits: number): Faults {
  const dice = seeded(seed);
  const shared = new SharedBook(book(paragraph('aaaa'), paragraph('bbbb'), game('1.e4 e5 *')));
  if (dice(4) === 0) shared.maxMissedSteps = 10;
  const writers = ['ann', 'bob', 'cyd'].slice(dice(2)).map((name) => new Writer(shared, name));
  /** The writers of each letter and move. Two of them can make the same move. */
  const authors = new Map<string, Set<Writer>>();
  const deleted = new Set<string>();
  const importedAt = dice(2 * edits); // in half of all books never
  for (let count = 0; count < edits; ) {
    const writer = oneOf(writers, dice);
    if (dice(3) > 0) {
      oneOf(ALL, dice)(writer, shared, dice);
      continue;
    }
    const before = itemsOf(writer.state.doc);
    const letter = String.fromCharCode(FIRST_LETTER + count);
    const isUndo = writer.edit(count++ === importedAt ? importBook(letter) : someEdit(dice, letter));
    const after = itemsOf(writer.state.doc);
    const added = [...after.keys()].filter((item) => !before.has(item));
    for (const item of added) authors.set(item, (authors.get(item) ?? new Set()).add(writer));
    // An undo may take back only what the same writer has done.
    const mayDelete = (item: string) => !isUndo || authors.get(item)?.has(writer);
    for (const item of before.keys()) if (!after.has(item) && mayDelete(item)) deleted.add(item);
  }
  shared.settle();
  for (const { state, session } of writers) {
    if (session.hasUnconfirmed || !state.doc.eq(shared.document)) throw new Error(`Other documents from seed ${seed}`);
  }
  const found = itemsOf(shared.document);
  return {
    lost: [...authors.keys()].filter((item) => !found.has(item) && !deleted.has(item)),
    doubled: [...authors.keys()].filter((item) => (found.get(item) ?? 0) > 1),
  };
}

/** The typed letters and the moves of a book, and how often each is there. */
function itemsOf(doc: Node): Map<string, number> {
  const items = new Map<string, number>();
  const add = (item: string) => items.set(item, (items.get(item) ?? 0) + 1);
  for (const letter of doc.textContent) if (letter.charCodeAt(0) >= FIRST_LETTER) add(letter);
  doc.descendants(({ type, attrs, textContent }) => {
    if (type.name !== 'chess_game') return;
    const { moveList } = readGame(textContent);
    for (const move of allNodes(moveList.getFirstMove())) {
      if (!move.atEnd) add(`${attrs['data-uuid']} ${moveList.getPathToMove(move)}`);
    }
  });
  return items;
}

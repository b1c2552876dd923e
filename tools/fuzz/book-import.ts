/*
 * Types two sentences into a book while another writer replaces it, to find out whether they
 * survive. Each author puts a first letter into a paragraph, and the writers are settled before
 * the import, which gets the document from before those letters as `seen`. The other letters then
 * mix with random deliveries, cuts and reconnects. After a last settling, a sentence counts as
 * whole only if it is the entire text of a text block.
 */
import { TextSelection } from 'prosemirror-state';
import { replaceBook } from '../../src/books/editor/together/replace-book.ts';
import { seeded } from '../../src/chess/test-games.ts';
import { book, paragraph, SharedBook, Writer } from './shared-book.ts';

const SENTENCES = ['Rooks belong behind passed pawns.', 'Every exchange helps the defender.'];

/**
 * Lets two people write a sentence each, letter by letter over bad connections, while a third one replaces the book.
 * Returns the sentences that aren't whole afterwards.
 */
export function importUnderWriting(seed: number): string[] {
  const dice = seeded(seed);
  const shared = new SharedBook(book(paragraph(), paragraph()));
  const seen = shared.document;
  const importer = new Writer(shared, 'ann');
  const authors = SENTENCES.map((sentence, i) => {
    const writer = new Writer(shared, `author ${i}`);
    const { tr } = writer.state;
    // An empty paragraph takes two positions, so adding 2 moves from the inside of the first one
    // to the inside of the second.
    const place = seen.content.size - 5 + 2 * i;
    writer.dispatch(tr.setSelection(TextSelection.create(tr.doc, place)).insertText(sentence.charAt(0)));
    return { writer, letters: [...sentence.slice(1)] };
  });
  shared.settle();
  importer.dispatch(replaceBook(importer.state, { content: book(paragraph('New.')).content, seen }));
  while (authors.some(({ letters }) => letters.length > 0)) {
    const { writer, letters } = authors[dice(2)] as (typeof authors)[number];
    const other = shared.writers[dice(3)] as Writer;
    const event = dice(60);
    if (event < 20) writer.dispatch(writer.state.tr.insertText(letters.shift() ?? ''));
    else if (event < 56) other.deliver(dice(3));
    else if (event < 57) other.cut();
    else other.reconnect();
  }
  shared.settle();
  const texts: string[] = [];
  // The `void` matters: `descendants` doesn't enter a node for which the callback returns false,
  // so the walk would stop above the text blocks.
  shared.document.descendants(({ isTextblock, textContent }) => void (isTextblock && texts.push(textContent)));
  return SENTENCES.filter((sentence) => !texts.includes(sentence));
}

import type { Node } from 'prosemirror-model';
import { type EditorState, TextSelection, type Transaction } from 'prosemirror-state';
import { replaceBook } from '../../src/books/editor/together/replace-book.ts';
import { type Dice, oneOf, seeded } from '../../src/chess/test-games.ts';
import { book, paragraph, SharedBook, Writer } from './shared-book.ts';

const SENTENCES = ['Rooks belong behind passed pawns.', 'Every exchange helps the defender.'];

/** Changes the book. `first` is what it was before the sentences. */
type Change = (state: EditorState, first: Node, dice: Dice) => Transaction;

/**
 * Lets two people write a sentence each, letter by letter over bad connections, while a third one changes the book
 * once or repeatedly. Returns the paragraphs.
 */
function writeSentences(seed: number, make: Change, isRepeated: boolean): string[] {
  const dice = seeded(seed);
  const shared = new SharedBook(book(paragraph(), paragraph()));
  const first = shared.document;
  const editor = new Writer(shared, 'ann');
  const change = () => editor.dispatch(make(editor.state, first, dice));
  const authors = SENTENCES.map((sentence, i) => {
    const writer = new Writer(shared, `author ${i}`);
    const { tr } = writer.state;
    const place = first.content.size - 5 + 2 * i;
    writer.dispatch(tr.setSelection(TextSelection.create(tr.doc, place)).insertText(sentence.charAt(0)));
    return { writer, letters: [...sentence.slice(1)] };
  });
  shared.settle();
  change();
  while (authors.some(({ letters }) => letters.length > 0)) {
    const { writer, letters } = oneOf(authors, dice);
    const other = oneOf(shared.writers, dice);
    const event = dice(60);
    if (event < 8) writer.dispatch(writer.state.tr.insertText(letters.shift() ?? ''));
    else if (event < 56) other.deliver(dice(3));
    else if (event === 56) other.cut();
    else if (event === 57 && isRepeated) change();
    else other.reconnect();
  }
  shared.settle();
  return paragraphsOf(shared.document).map(({ node }) => node.textContent);
}

function paragraphsOf(doc: Node): { node: Node; place: number }[] {
  const found: { node: Node; place: number }[] = [];
  doc.descendants((node, place) => void (node.type.name === 'paragraph' && found.push({ node, place })));
  return found;
}

/** Replaces the book under two authors. Returns their sentences that aren't whole afterwards. */
export function importUnderWriting(seed: number): string[] {
  const content = book(paragraph('New.')).content;
  const make: Change = (state, seen) => replaceBook(state, { content, seen });
  const texts = writeSentences(seed, make, false);
  return SENTENCES.filter((sentence) => !texts.includes(sentence));
}

/** Deletes paragraphs under two authors. Returns those in which the rest of a sentence has got into other words. */
export function deleteUnderWriting(seed: number): string[] {
  const make: Change = ({ doc, tr }, _, dice) => {
    const paragraphs = paragraphsOf(doc);
    const { node, place } = oneOf(paragraphs, dice);
    return paragraphs.length > 1 ? tr.delete(place, place + node.nodeSize) : tr.insert(place, paragraph('…'));
  };
  const texts = writeSentences(seed, make, true);
  return texts.filter((text) => text !== '…' && !SENTENCES.some((sentence) => hasInOrder(sentence, text)));
}

/** Whether a text has these letters in this order, with or without others between them. */
function hasInOrder(text: string, letters: string): boolean {
  let place = -1;
  return [...letters].every((letter) => {
    place = text.indexOf(letter, place + 1);
    return place >= 0;
  });
}

import type { Node } from 'prosemirror-model';
import type { EditorState, Transaction } from 'prosemirror-state';
import { type Dice, oneOf } from '../../src/chess/test-games.ts';
import { BOOK_ID, type EditorPage, textPlaces } from './editor-page.ts';
import { marksOf } from './lost-marks.ts';
import { SharedBook, Writer } from './shared-book.ts';

const LETTER = 'Ω';
/** An editor sends games again that it has merged. */
const MAX_ROUNDS = 5;

/** Types a letter somewhere in a book, in one of its texts or in a new paragraph. */
function typeSomewhere({ doc, tr, schema }: EditorState, dice: Dice): Transaction {
  if (dice(2)) {
    const texts = textPlaces(doc).filter((place) => !doc.resolve(place).parent.isAtom);
    return tr.insertText(LETTER, oneOf(texts, dice));
  }
  const line = schema.node('paragraph', null, schema.text(LETTER));
  const places = Array.from({ length: doc.content.size }, (_, place) => doc.resolve(place));
  const gaps = places.filter(($at) => $at.parent.canReplaceWith($at.index(), $at.index(), line.type));
  return tr.insert(oneOf(gaps, dice).pos, line);
}

/**
 * Merges the changes of an editor with a letter that another author has typed meanwhile, somewhere in the book before
 * them. Returns what is wrong with the result.
 */
export function mergeWithOther(page: EditorPage, dice: Dice): string | undefined {
  const own = marksOf(page.state.doc);
  const shared = new SharedBook(page.book);
  const other = new Writer(shared, 'other');
  other.dispatch(typeSomewhere(other.state, dice));
  const deliver = () => {
    shared.settle();
    while (other.deliver(0) || other.deliver(1));
    const { version } = shared;
    const steps = shared.since(page.session.version);
    page.server.tell('collab-steps-to-server-result', { docId: BOOK_ID, version, steps });
  };
  if (dice(2)) deliver();
  for (let i = 0; i < MAX_ROUNDS && (i === 0 || page.session.hasUnconfirmed); i++) {
    shared.take(page.session.unconfirmed);
    deliver();
  }
  const texts = [page.state.doc, shared.document, other.state.doc].map((doc) => JSON.stringify(doc));
  if (new Set(texts).size > 1) return 'merge: the authors see different books';
  const merged = marksOf(page.state.doc).map(({ name }) => name);
  if (merged.filter((name) => name === LETTER).length !== 1) return "merge: lost the other author's letter";
  const lost = own.find(({ name }) => !merged.includes(name));
  return lost && `merge: lost ${lost.name}`;
}

/** Whether a merged book has the same text as another one, except for the letter of the other author. */
export function isSameBesideOther(doc: Node, merged: Node): boolean {
  const marks = marksOf(merged);
  // A game or a problem in which another author has written stays when its deletion is repeated.
  if (marks.some(({ name, block }) => name === LETTER && block)) return true;
  const textOf = (all: typeof marks) => all.map(({ name }) => name).filter((name) => name !== LETTER);
  return String(textOf(marks).sort()) === String(textOf(marksOf(doc)).sort());
}

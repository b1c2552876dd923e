import type { Node } from 'prosemirror-model';
import { type Dice, oneOf } from '../../src/chess/test-games.ts';
import { BOOK_ID, type EditorPage, textPlaces } from './editor-page.ts';
import { marksOf } from './lost-marks.ts';
import { SharedBook, Writer } from './shared-book.ts';

const LETTER = 'Ω';
/** An editor sends games again that it has merged. */
const MAX_ROUNDS = 5;

/**
 * Merges the changes of an editor with a letter that another author has typed meanwhile, somewhere in the book `before`
 * them. Returns what is wrong with the result.
 */
export function mergeWithOther(page: EditorPage, before: Node, dice: Dice): string | undefined {
  const own = marksOf(page.state.doc);
  const shared = new SharedBook(before);
  const other = new Writer(shared, 'other');
  const places = textPlaces(before).filter((place) => !before.resolve(place).parent.isAtom);
  other.dispatch(other.state.tr.insertText(LETTER, oneOf(places, dice)));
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

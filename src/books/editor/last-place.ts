import { Selection } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { LocalStore } from '../../foundation/storage/local-store.ts';
import type { BookId } from '../contracts.ts';

const places = () => new LocalStore('book-last-places', true);

/** Stores where the cursor is in a book. */
export function keepLastPlace(view: EditorView, bookId: BookId): void {
  places().setObject(String(bookId), view.state.selection.head);
}

/** Puts the cursor where the author last wrote in a book on this device, and scrolls there. */
export function goToLastPlace(view: EditorView, bookId: BookId): void {
  const { doc, tr } = view.state;
  const place = places().getObject<number>(String(bookId)) ?? 0;
  // Others may have made the book shorter since then.
  const selection = Selection.findFrom(doc.resolve(Math.min(place, doc.content.size)), -1, true);
  if (!selection) return;
  view.dispatch(tr.setSelection(selection));
  const { node } = view.domAtPos(selection.head);
  const line = node instanceof Element ? node : node.parentElement;
  const show = () => line?.scrollIntoView({ block: 'center' });
  show();
  // Until the author does something, shows the line again after each picture that has pushed it away.
  const waiting = new AbortController();
  const { signal } = waiting;
  view.dom.addEventListener('load', show, { capture: true, signal });
  for (const event of ['pointerdown', 'wheel', 'keydown'])
    document.addEventListener(event, () => waiting.abort(), { capture: true, passive: true, signal });
}

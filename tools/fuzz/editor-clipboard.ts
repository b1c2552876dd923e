import { vi } from 'vitest';
import { makeBlock } from '../../src/books/document/book-schema.ts';
import { oneOf } from '../../src/chess/test-games.ts';
import { pasteEvent } from '../../src/foundation/page/test-browsers.ts';
import type { Preparation } from './editor-commands.ts';
import { type EditorPage, PGN, PICTURE, PICTURE_FILE } from './editor-page.ts';
import { marksOf } from './lost-marks.ts';

/** Cuts or copies what is selected. */
function take({ view }: EditorPage, type: 'cut' | 'copy'): DataTransfer {
  const clipboardData = new DataTransfer();
  view.dom.dispatchEvent(new ClipboardEvent(type, { bubbles: true, cancelable: true, clipboardData }));
  return clipboardData;
}

export const cut: Preparation = (page) => ({ name: 'cut', replaces: true, run: () => take(page, 'cut') });

/** Cuts what is selected, and pastes it back at once. */
export const cutAndPasteBack: Preparation = (page) => ({
  name: 'cut and paste back',
  replaces: true,
  isTakenBack: true,
  run() {
    const data = take(page, 'cut');
    if (data.types.length > 0) page.view.dom.dispatchEvent(pasteEvent(data));
  },
});

/** Pastes elsewhere what is selected, with or without its formatting. */
export const copyAndPaste: Preparation = (page, dice) => {
  const copies = marksOf(page.state.doc, page.state.selection.from, page.state.selection.to);
  const way = oneOf(['cut', 'copy'] as const, dice);
  const data = take(page, way);
  if (dice(2)) page.show(page.state.doc); // as if this was another book
  const { selection } = page.state;
  do page.select(dice);
  while (way === 'cut' && page.state.selection.eq(selection)); // there, it would come back as it was
  const replaces = data.types.length > 0; // without a selection, nothing is copied
  return dice(4)
    ? { name: `${way} and paste`, replaces, copies, run: () => page.view.dom.dispatchEvent(pasteEvent(data)) }
    : {
        name: `${way} and paste as text`,
        replaces,
        copies,
        run: () => page.view.pasteText(data.getData('text/plain'), pasteEvent(data)),
      };
};

/** Fires an event of a drag over a place of the book. */
function drag(
  { view }: EditorPage,
  type: string,
  pos: number,
  options: DragEventInit,
  element: Node | null = view.dom,
) {
  view.posAtCoords = () => ({ pos, inside: -1, affinity: 1 });
  element?.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, ...options }));
  Reflect.deleteProperty(view, 'posAtCoords');
}

const OUTSIDE: [name: string, type: string, content: string, adds: string[]][] = [
  ['a word', 'text/plain', 'X', ['X']],
  ['lines', 'text/plain', 'X\n\nY', ['X', 'Y']],
  ['markup', 'text/html', '<h1>X</h1><ul><li>Y<li>Z</ul>', ['X', 'Y', 'Z']],
  ['a list of notes', 'text/plain', '• X\n◦ Y\n• Z', ['X', 'Y', 'Z']],
  ['a game', 'text/plain', PGN, [PGN]],
];

/** Pastes or drops a picture from a file. It replaces what is selected. */
export const addPicture: Preparation = (page, dice) => {
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(PICTURE_FILE);
  const isDrop = dice(2);
  const run = () => {
    if (isDrop) drag(page, 'drop', page.state.selection.from, { dataTransfer });
    else page.view.dom.dispatchEvent(pasteEvent(dataTransfer));
    return page.receivePicture();
  };
  return { name: `${isDrop ? 'drop' : 'paste'} a picture`, replaces: true, adds: [PICTURE], run };
};

/** Pastes what was copied in another program. */
export const pasteFromOutside: Preparation = (page, dice) => {
  const [name, type, content, adds] = oneOf(OUTSIDE, dice);
  const data = new DataTransfer();
  data.setData(type, content);
  const run = async () => {
    page.view.dom.dispatchEvent(pasteEvent(data));
    const question = 'insert-pgn-fragment';
    if (page.server.sent(question).length === 0) return;
    page.server.answer(question, { nodes: [makeBlock(page.state.schema, 'chess_game', null, '', PGN).toJSON()] });
    await vi.advanceTimersByTimeAsync(0);
  };
  return { name: `paste ${name}`, replaces: true, adds, run };
};

/** Drags what is selected, or else a picture, a list of moves or a block, to another place. */
export const drop: Preparation = (page, dice) => {
  const { doc, selection } = page.state;
  const places = Array.from({ length: doc.content.size }, (_, i) => i);
  const draggable = places.filter((at) => doc.nodeAt(at)?.type.spec.draggable);
  const isNode = selection.empty && draggable.length > 0;
  const start = isNode ? oneOf(draggable, dice) : selection.from;
  const moved = { from: start, to: isNode ? start + (doc.nodeAt(start)?.nodeSize ?? 0) : selection.to };
  const target = oneOf(
    places.filter((at) => doc.resolve(at).parent.type.name !== 'move_list'),
    dice,
  );
  const isCopy = dice(4) === 0;
  // Alt copies on a Mac and an iPhone.
  const options = { dataTransfer: new DataTransfer(), ctrlKey: isCopy, altKey: isCopy };
  const run = () => {
    if (moved.from === moved.to) return;
    drag(page, 'dragstart', start, options, isNode ? page.view.nodeDOM(start) : undefined);
    drag(page, 'drop', target, options);
  };
  return isCopy
    ? { name: 'copy by a drop', copies: marksOf(doc, moved.from, moved.to), run }
    : { name: 'drop', moved, run };
};

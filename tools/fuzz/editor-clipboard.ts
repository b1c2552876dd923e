import { vi } from 'vitest';
import { makeBlock } from '../../src/books/document/book-schema.ts';
import { oneOf } from '../../src/chess/test-games.ts';
import { pasteEvent } from '../../src/foundation/page/test-browsers.ts';
import type { Preparation } from './editor-commands.ts';
import { type EditorPage, PGN } from './editor-page.ts';
import { marksOf } from './lost-marks.ts';

/** Cuts or copies what is selected. */
function take({ view }: EditorPage, type: 'cut' | 'copy'): DataTransfer {
  const clipboardData = new DataTransfer();
  view.dom.dispatchEvent(new ClipboardEvent(type, { bubbles: true, cancelable: true, clipboardData }));
  return clipboardData;
}

export const cut: Preparation = (page) => ({ name: 'cut', replaces: true, run: () => take(page, 'cut') });

/** Pastes elsewhere what is selected, with or without its formatting. */
export const copyAndPaste: Preparation = (page, dice) => {
  const copies = marksOf(page.state.doc, page.state.selection.from, page.state.selection.to);
  const way = oneOf(['cut', 'copy'] as const, dice);
  const data = take(page, way);
  page.select(dice);
  return dice(4)
    ? { name: `${way} and paste`, replaces: true, copies, run: () => page.view.dom.dispatchEvent(pasteEvent(data)) }
    : {
        name: `${way} and paste as text`,
        replaces: true,
        copies,
        run: () => page.view.pasteText(data.getData('text/plain'), pasteEvent(data)),
      };
};

const OUTSIDE: [name: string, type: string, content: string, adds: string[]][] = [
  ['a word', 'text/plain', 'X', ['X']],
  ['lines', 'text/plain', 'X\n\nY', ['X', 'Y']],
  ['markup', 'text/html', '<h1>X</h1><ul><li>Y<li>Z</ul>', ['X', 'Y', 'Z']],
  ['a game', 'text/plain', PGN, [PGN]],
];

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
  const { view } = page;
  const { doc, selection } = view.state;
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
  const keys = { ctrlKey: isCopy, altKey: isCopy }; // the second one on a Mac and an iPhone
  const dataTransfer = new DataTransfer();
  const fire = (type: string, pos: number, element: Node | null = view.dom) => {
    view.posAtCoords = () => ({ pos, inside: -1, affinity: 1 });
    element?.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true, ...keys }));
    Reflect.deleteProperty(view, 'posAtCoords');
  };
  const run = () => {
    if (moved.from === moved.to) return;
    fire('dragstart', start, isNode ? view.nodeDOM(start) : view.dom);
    fire('drop', target);
  };
  return isCopy
    ? { name: 'copy by a drop', copies: marksOf(doc, moved.from, moved.to), run }
    : { name: 'drop', moved, run };
};

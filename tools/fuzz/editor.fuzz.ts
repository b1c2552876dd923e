// An author who edits small books with every key, menu item, paste and drop, in search of edits that lose something.
import { device, devices, keyboard } from './editor-keyboard.ts';
import '../../src/books/editor/book-editor.ts';
import { redo, undo, undoDepth } from 'prosemirror-history';
import { onTestFinished, test } from 'vitest';
import { bookSchema } from '../../src/books/document/book-schema.ts';
import { type Dice, oneOf, seeded } from '../../src/chess/test-games.ts';
import { bookText } from './book-text.ts';
import { eachSeed } from './each-seed.ts';
import { someCommand } from './editor-commands.ts';
import { EditorPage } from './editor-page.ts';
import { findFault } from './lost-marks.ts';
import { isSameBesideOther, mergeWithOther } from './second-author.ts';
import { smallBook } from './small-book.ts';

const MAX_UNDOS = 20;

/** What the editor has thrown, at once or in something that it had put off. */
const errors: string[] = [];
for (const type of ['error', 'unhandledrejection']) {
  const caught = (event: Event) => {
    const { error, reason = error, message } = event as ErrorEvent & PromiseRejectionEvent;
    errors.push(reason?.stack ?? message);
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener(type, caught, { capture: true });
}

function undoAll({ view }: EditorPage): number {
  let undone = 0;
  while (undone < MAX_UNDOS && undo(view.state, view.dispatch)) undone++;
  return undone;
}

/**
 * Merges everything with the changes of another author and then undoes it, or undoes and repeats it, with or without a merge
 * in between. Returns what is wrong then.
 */
function findLaterFault(page: EditorPage, dice: Dice): string | undefined {
  const { doc } = page.state;
  if (dice(2)) {
    const fault = mergeWithOther(page, dice);
    undoAll(page);
    const isSame = isSameBesideOther(page.book, page.state.doc);
    return fault ?? (isSame ? undefined : `merge: a later undo leaves ${bookText(page.state)}`);
  }
  const undone = undoAll(page);
  if (!page.state.doc.eq(page.book)) return `undo leaves ${bookText(page.state)}`;
  const isShared = dice(2) === 1;
  const fault = isShared ? mergeWithOther(page, dice) : undefined;
  if (fault) return fault;
  for (let left = undone; left > 0; left--) redo(page.state, page.view.dispatch);
  const isSame = isShared ? isSameBesideOther(doc, page.state.doc) : page.state.doc.eq(doc);
  return isSame ? undefined : `redo leaves ${bookText(page.state)}`;
}

test('an edit loses nothing that was not selected', async () => {
  const page = new EditorPage();
  await page.open(smallBook(bookSchema, seeded(1)));
  onTestFinished(() => page.close());
  const keys = await keyboard;
  /** The kinds of faults so far. Each is shown only once. */
  const kinds = new Set<string>();
  await eachSeed(async (dice, log) => {
    if (oneOf(devices, dice) !== device) return; // each seed is for one device
    page.show(smallBook(page.state.schema, dice));
    page.select(dice);
    for (let left = dice(4) ? 1 : 2; left > 0; left--) {
      const command = someCommand(page, dice, keys);
      const before = page.state;
      await command.run();
      await page.settle();
      log.push(command.name);
      const after = page.state;
      const isUndo = undoDepth(after) < undoDepth(before);
      const fault =
        errors.splice(0)[0] ??
        (isUndo ? undefined : findFault(before, after, command)) ??
        (left === 1 ? findLaterFault(page, dice) : undefined);
      if (!fault) continue;
      const where = fault.startsWith('merge') ? '' : command.name;
      const kind = `${where} ${fault.replace(/( to .*|: \S+)$/, '')}`.replace(/\d+/g, '');
      if (kinds.has(kind)) return;
      kinds.add(kind);
      const text = [bookText(before), bookText(after), fault].join('\n');
      throw Object.assign(new Error(text), { stack: text }); // the place in this file would tell nothing
    }
  });
});

/*
 * Checks on a bare editor state, without a view, that undo and redo still change the right letters
 * after others' steps or a plugin's additions.
 */
import { isHistoryTransaction, redo, undo } from 'prosemirror-history';
import { Schema } from 'prosemirror-model';
import { type Command, EditorState, Plugin, type Transaction } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { markReceived, pairSteps } from './prosemirror-internals.ts';
import { undoHistory } from './undo-history.ts';

/**
 * Without paragraphs, position 0 is right before the first letter.
 */
const schema = new Schema({ nodes: { doc: { content: 'text*' }, text: {} } });

/** An editor with the text "old". Each call changes it and returns the new text. */
function open(plugin: Plugin) {
  let state = EditorState.create({
    doc: schema.node('doc', null, schema.text('old')),
    plugins: [plugin, undoHistory()],
  });
  const dispatch = (transaction: Transaction) => {
    state = state.apply(transaction);
  };
  return {
    edit(change: (tr: Transaction) => Transaction): string {
      dispatch(change(state.tr));
      return state.doc.textContent;
    },
    run(command: Command): string {
      command(state, dispatch);
      return state.doc.textContent;
    },
  };
}

test("the history still finds the user's steps after they were repeated on top of others' steps", () => {
  const editor = open(new Plugin({}));
  editor.edit((tr) => tr.insertText('a', 3));
  editor.edit((tr) => tr.insertText('b', 4));
  // Reverts b and a, adds others' text, then repeats both: "oldab", "old", "new old", "new oldab".
  const received = editor.edit((tr) => {
    tr.delete(4, 5).delete(3, 4).insertText('new ', 0).insertText('a', 7).insertText('b', 8);
    // Step 3 brings back the a that step 1 deletes, and step 4 the b that step 0 deletes.
    pairSteps(tr.mapping, 1, 3);
    pairSteps(tr.mapping, 0, 4);
    const repeated = new Map([
      [1, [4]],
      [2, [3]],
    ]);
    return markReceived(tr, { repeated });
  });
  expect([received, editor.run(undo), editor.run(redo)]).toEqual(['new oldab', 'new old', 'new oldab']);
});

test('the history finds older steps after a plugin has added text to an undo or a redo', () => {
  const editor = open(
    new Plugin({
      appendTransaction: (transactions, _, { tr }) =>
        transactions.some(isHistoryTransaction) ? tr.insertText('+', 0) : null,
    }),
  );
  editor.edit((tr) => tr.insertText('a', 3));
  // Not next to the a, so that each letter gets an undo of its own.
  editor.edit((tr) => tr.insertText('b', 0));
  // Each redo also removes the plus that came with its undo and gets a new one, so two remain.
  expect([undo, undo, redo, redo].map(editor.run)).toEqual(['+olda', '++old', '++olda', '+b+olda']);
});

import './rich-comment-view.css';
import { baseKeymap } from 'prosemirror-commands';
import { dropCursor } from 'prosemirror-dropcursor';
import { buildInputRules } from 'prosemirror-example-setup';
import { gapCursor } from 'prosemirror-gapcursor';
import { history } from 'prosemirror-history';
import { keymap } from 'prosemirror-keymap';
import { menuBar } from 'prosemirror-menu';
import type { Node } from 'prosemirror-model';
import { EditorState, Plugin, TextSelection, type Transaction } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { translate } from '../../foundation/i18n/translate.ts';
import { keepKeys } from '../../foundation/input/shortcuts.ts';
import { commentSchema, readComment, writeComment } from './comment-markdown.ts';
import type { CommentView } from './comment-view.ts';
import { deleteBeforeWord, formatKeys } from './editor-commands.ts';
import { buildEditorMenu } from './editor-menu.ts';
import { TidyParser } from './pasted-markup.ts';

/** Edits a formatted comment, below a bar of commands. Reports each change at once. */
export class RichCommentView implements CommentView {
  private readonly _view: EditorView;
  private readonly _changed: (text: string) => void;
  private _first: { text: string; doc: Node };

  constructor(place: Element, text: string, changed: (text: string) => void) {
    this._changed = changed;
    this._first = { text, doc: readComment(text) };
    this._view = new EditorView(place, {
      state: EditorState.create({ doc: this._first.doc, plugins: plugins() }),
      dispatchTransaction: (transaction) => this._apply(transaction),
      clipboardParser: new TidyParser(commentSchema),
      handleDOMEvents: {
        focus: () => keepKeys(true),
        blur: () => keepKeys(false),
        compositionstart: ({ state, dispatch }) => void deleteBeforeWord(state, dispatch),
        // On Linux, a middle click pastes before the browser tells where the click has put the cursor.
        paste: () => void document.dispatchEvent(new Event('selectionchange')),
      },
    });
  }

  /** Returns the original text if the document is unchanged. Markdown can write the same document in several ways. */
  getText(): string {
    const { doc } = this._view.state;
    return doc.eq(this._first.doc) ? this._first.text : writeComment(doc);
  }

  focus(): void {
    this._view.focus();
  }

  renew(text: string): boolean {
    const own = this.getText();
    if (text === own.trim()) return true;
    const { doc, selection, tr } = this._view.state;
    // The library reads only after some ms what a phone's keyboard has deleted. Markdown has no empty lines, and no spaces
    // at the end of one. A user who is still typing would lose what was just typed or deleted.
    const isBegun = this._view.hasFocus() && !doc.eq(readComment(own));
    if (isBegun || this._view.dom.textContent !== doc.textContent) return false;
    const next = readComment(text);
    const start = doc.content.findDiffStart(next.content);
    const end = doc.content.findDiffEnd(next.content);
    this._first = { text, doc: next };
    if (start === null || !end) return true;
    const shared = Math.max(0, start - Math.min(end.a, end.b)); // the equal ends overlap, as between "aa" and "aaa"
    tr.replace(start, end.a + shared, next.slice(start, end.b + shared));
    // Text that others have written at the cursor goes after it.
    const [anchor, head] = [selection.anchor, selection.head].map((place) => tr.doc.resolve(tr.mapping.map(place, -1)));
    if (anchor && head) tr.setSelection(TextSelection.between(anchor, head));
    this._view.updateState(this._view.state.apply(tr));
    return true;
  }

  flush(): void {}

  destroy(): void {
    this._view.destroy();
    keepKeys(false);
  }

  private _apply(transaction: Transaction): void {
    this._view.updateState(this._view.state.apply(transaction));
    if (transaction.docChanged) this._changed(this.getText());
  }
}

function plugins(): Plugin[] {
  const attributes = {
    class: 'ov-move-comment-editor-style',
    role: 'textbox',
    'aria-multiline': 'true',
    'aria-label': translate('Comment'),
  };
  return [
    buildInputRules(commentSchema),
    formatKeys(commentSchema),
    keymap(baseKeymap),
    dropCursor({ color: 'var(--ov-here)', width: 2 }),
    gapCursor(),
    // Not `floating`: such a bar would cover what a phone's keyboard leaves of the text.
    menuBar({ content: buildEditorMenu(commentSchema, { firstHeadingLevel: 2 }).fullMenu }),
    history(),
    new Plugin({ props: { attributes } }),
  ];
}

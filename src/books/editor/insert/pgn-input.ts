import { Fragment, type Schema, Slice } from 'prosemirror-model';
import type { EditorView } from 'prosemirror-view';
import { PgnParser } from '../../../chess/pgn/pgn-parser.ts';
import { english } from '../../../foundation/i18n/english.ts';
import { translate, translateSub } from '../../../foundation/i18n/translate.ts';
import { ask } from '../../../foundation/net/ask.ts';
import type { WebSocketClient } from '../../../foundation/net/socket.ts';
import { decodeText } from '../../../foundation/util/decode-text.ts';
import { withWaitNotice } from '../../../ui/notices/long-wait.ts';
import { snackbar } from '../../../ui/notices/snackbar.ts';
import { findBrokenGame } from '../../broken-game.ts';
import { fitsMessage } from '../../fits-message.ts';
import { failureText } from '../../refusals.ts';
import { editorMessages } from '../editor-messages.ts';
import { afterTyping } from '../together/after-typing.ts';
import { isUsableImage, startImageUpload } from './image-upload.ts';
import { insertWhole } from './insert-whole.ts';

/**
 * Inserts PGN and files that are dropped or pasted into a book. Also prevents the moves of problems and games from
 * being dragged or cut out of them.
 */
export class PgnInput {
  private readonly _schema: Schema;
  private readonly _getSocket: () => WebSocketClient;
  private _book = {};

  constructor(schema: Schema, getSocket: () => WebSocketClient) {
    this._schema = schema;
    this._getSocket = getSocket;
  }

  /** Call this when another book opens. Pending content for the old book is then dropped. */
  forget(): void {
    this._book = {};
  }

  /** Lets the service convert PGN into blocks, and replaces the selection by them. */
  async insertPgn(view: EditorView, pgn: string): Promise<void> {
    if (!fitsMessage({ pgn })) return;
    const book = this._book;
    try {
      const { nodes } = await withWaitNotice(ask(this._getSocket(), editorMessages, 'insert-pgn-fragment', { pgn }));
      const content = Fragment.from(nodes.map((node) => this._schema.nodeFromJSON(node)));
      afterTyping(view, () => {
        if (book === this._book) view.dispatch(insertWhole(view.state.tr, new Slice(content, 0, 0)));
      });
    } catch (error) {
      snackbar.showLongToast(failureText(error as Error, translate('Error processing pgn')));
    }
  }

  drop(view: EditorView, event: DragEvent, dragged: Slice): boolean {
    const [file] = event.dataTransfer?.files ?? [];
    if (file) {
      event.preventDefault();
      void this._insertFile(view, file);
      return true;
    }
    const notice = english("Can't drag move list out of {MOVE_LIST_TYPE}. Select entire {MOVE_LIST_TYPE}.");
    return refuseMoves(event, dragged, notice);
  }

  paste(view: EditorView, { clipboardData }: ClipboardEvent): boolean {
    const [file] = clipboardData?.files ?? [];
    // Office programs also copy a picture of the text.
    const isText =
      file?.type.startsWith('image/') && ['text/html', 'text/plain'].every((type) => clipboardData?.getData(type));
    if (file && !isText) {
      void this._insertFile(view, file);
      return true;
    }
    const text = clipboardData?.getData('text/plain').trim();
    // Content that was copied in an editor has more than its text.
    if (text && !clipboardData?.getData('text/html').includes('data-pm-slice')) {
      if (isPgn(text)) {
        void this.insertPgn(view, text);
        return true;
      }
      nameBrokenGame(text);
    }
    return false;
  }

  cut(view: EditorView, event: Event): boolean {
    const notice = english("Can't cut move list out of {MOVE_LIST_TYPE}. Cut entire {MOVE_LIST_TYPE}.");
    return refuseMoves(event, view.state.selection.content(), notice);
  }

  private async _insertFile(view: EditorView, file: File): Promise<void> {
    if (file.type.startsWith('image/')) {
      if (isUsableImage(file)) startImageUpload(view, this._schema, file);
      return;
    }
    const book = this._book;
    const text = await file.arrayBuffer().then(decodeText, () => undefined); // undefined for a folder
    if (book !== this._book || text === '') return;
    if (text === undefined)
      snackbar.showLongToast(translateSub('Could not read the file {FILE_NAME}', { FILE_NAME: file.name }));
    else if (text.includes('\0')) snackbar.showLongToast(translate('Error processing pgn'));
    else if (isPgn(text)) await this.insertPgn(view, text);
    else {
      nameBrokenGame(text);
      view.pasteText(text);
    }
  }
}

const beginsWithTag = (text: string) => /^\s*\[\w+\s+"/.test(text);

/**
 * Whether a text is PGN. The parser reads almost any text as a game without moves, so such a game must at least have a
 * tag.
 */
function isPgn(text: string): boolean {
  const { pgnGames, errorString } = new PgnParser().parsePGN(text);
  return !errorString && pgnGames.some(({ moveList }) => !moveList.isEmpty() || beginsWithTag(text));
}

/** If games can't be read, tells the user why they are inserted as text. */
function nameBrokenGame(text: string): void {
  const broken = beginsWithTag(text) && findBrokenGame(text);
  if (broken) snackbar.showLongToast(broken.name);
}

/** If a problem or game would lose its moves with this content, refuses that, with a notice. */
function refuseMoves(event: Event, { content }: Slice, notice: string): boolean {
  let node = content.childCount === 1 ? content.firstChild : null;
  if (node?.type.name === 'move_list_block') node = node.firstChild;
  const kinds: Record<string, string> = { problem: translate('problem'), game: translate('game') };
  const kind = node?.type.name === 'move_list' && kinds[node.attrs['data-type']];
  if (!kind) return false;
  event.preventDefault();
  snackbar.showLongToast(translateSub(notice, { MOVE_LIST_TYPE: kind }));
  return true;
}

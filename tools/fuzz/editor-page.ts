import { GapCursor } from 'prosemirror-gapcursor';
import type { Node, ResolvedPos } from 'prosemirror-model';
import { type EditorState, NodeSelection, type Selection, TextSelection } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { expect, vi } from 'vitest';
import type { SetupOptions } from '../../src/board/setup/setup-dialog.ts';
import type { BookEditor } from '../../src/books/editor/book-editor.ts';
import type { CollabSession } from '../../src/books/editor/together/collab-session.ts';
import type { PgnGame } from '../../src/chess/pgn/pgn-game.ts';
import { type Dice, oneOf } from '../../src/chess/test-games.ts';
import { addLocaleData } from '../../src/foundation/i18n/translate.ts';
import { ScriptedSocket } from '../../src/foundation/net/test-socket.ts';
import type { TextFieldElement } from '../../src/ui/controls/text-field.ts';
import type { DialogElement } from '../../src/ui/notices/dialog.ts';

export const BOOK_ID = 1;
/** The editor handles late what some keyboards do, after up to 200 ms. */
const SETTLED_MS = 300;

/** The answers to everything that asks for a game or a picture. */
export const PGN = '1. h4 h5 *';
export const PICTURE = 'data:,new';
export const PICTURE_FILE = new File(['...'], 'board.png', { type: 'image/png' });

/** The titles of what the menu inserts. They become a sign that isn't counted among the letters of a book. */
const NEW_TITLES = ['Problem title', 'Game title', 'Variation title', 'Chapter Title'].map((title) => [title, ['•']]);

const DRAW_ALL_PAGES = '.page { content-visibility: visible; }';

/** The editor waits so long before it sends a picture. */
const UPLOAD_MS = 1500;

interface MenuEntry {
  name: string;
  /** The menu that it is in, if not in the bar itself. */
  menu: string;
  button: HTMLElement;
}

/** The app's editor of books, without a service. Its timers run only when `settle` is called. */
export class EditorPage {
  readonly server = new ScriptedSocket();
  /** The items of the menu bar, apart from those for the whole book. */
  menu: MenuEntry[] = [];
  /** What the editor has asked for, and got. */
  readonly answers: string[] = [];
  /** The open book, as it was at first. */
  book!: Node;
  private readonly _editor = document.createElement('book-editor') as BookEditor;

  async open(book: Node): Promise<void> {
    // Otherwise, the browser draws a page only after a moment. Before, Chrome puts text from a phone's keyboard elsewhere.
    document.head.append(Object.assign(document.createElement('style'), { textContent: DRAW_ALL_PAGES }));
    addLocaleData({ domain: 'messages', locale_data: { messages: Object.fromEntries(NEW_TITLES) } });
    this._answerDialogs();
    this.attach();
    await vi.waitFor(() => this._editor.loadBookFromId(BOOK_ID)); // throws until the editor is rendered
    await vi.waitFor(() => expect(this.server.sent('edit-book-from-id')).toHaveLength(1));
    this.server.answer('edit-book-from-id', { docId: BOOK_ID, docVersion: 1, bookJson: book.toJSON() });
    this.menu = this._readMenu();
    this._editor.remove();
    vi.useFakeTimers();
  }

  private _answerDialogs(): void {
    const createDialog = ({ usePgnCallback }: SetupOptions) => {
      this.answers.push(PGN);
      usePgnCallback?.({ toPGN: () => PGN } as PgnGame);
    };
    customElements.define('board-setup-panel', Object.assign(class extends HTMLElement {}, { createDialog }));
    vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ ok: true, imageUrl: PICTURE }));
    this._editor.addEventListener('click', ({ target }) => {
      if (!(target instanceof HTMLInputElement) || target.type !== 'file') return;
      this.answers.push(PICTURE);
      const chosen = new DataTransfer();
      chosen.items.add(PICTURE_FILE);
      target.files = chosen.files;
      target.dispatchEvent(new Event('change'));
    });
  }

  /** Answers the question for the address of a link, if it is open. */
  answerPrompt(): void {
    const prompts = [...document.querySelectorAll<DialogElement>('.ov-editor-prompt')];
    const prompt = prompts.find(({ closed }) => !closed);
    const address = prompt?.querySelector<TextFieldElement>('text-field');
    if (address) address.value = 'example.org';
    [...(prompt?.querySelectorAll('button') ?? [])].at(-1)?.click();
  }

  /** Waits until the service has a picture, and the editor shows it. */
  async receivePicture(): Promise<void> {
    vi.advanceTimersByTime(UPLOAD_MS);
    const isThere = () => expect(JSON.stringify(this.state.doc)).toContain(PICTURE);
    await vi.waitFor(isThere, { interval: 5 }).catch(() => {}); // if it is missing, the search tells so
  }

  /** Shows the editor. Only then can the browser change its text. Otherwise it is hidden, which is ten times as fast. */
  attach(): void {
    document.body.append(this._editor);
    this._inside._view?.focus();
  }

  private _readMenu(): MenuEntry[] {
    const entries = new Map<HTMLElement, MenuEntry>();
    const add = (menu: string) => {
      for (const button of this._editor.querySelectorAll<HTMLElement>('.ProseMirror-menubar button')) {
        const name = button.title || button.textContent;
        const isMenu = button.matches('.ProseMirror-menu-dropdown, .ProseMirror-menu-submenu-label');
        if (!isMenu && !entries.has(button)) entries.set(button, { name, menu, button });
      }
    };
    add('');
    for (const menu of this._editor.querySelectorAll<HTMLElement>('.ProseMirror-menu-dropdown:not(.ov-publish-menu)')) {
      menu.click();
      add(menu.textContent);
      menu.click();
    }
    return [...entries.values()];
  }

  private get _inside() {
    return this._editor as unknown as { _view: EditorView; _session: CollabSession };
  }

  get view(): EditorView {
    return this._inside._view;
  }

  get session(): CollabSession {
    return this._inside._session;
  }

  get state(): EditorState {
    return this.view.state;
  }

  /** Replaces the open book. An undo doesn't bring it back. */
  show(document: Node): void {
    this.book = document;
    this._editor.remove();
    this.server.messages.length = 0;
    const state = this.session.begin(this.state.plugins, { document, version: 1 });
    // The library compares the lists of plugins, and would draw the whole menu again for a new one.
    this.view.updateState(Object.assign(state, { config: (this.state as unknown as { config: object }).config }));
  }

  /** Selects a text or a node, or only puts the cursor somewhere, perhaps between two blocks. */
  select(dice: Dice): void {
    const { doc, tr } = this.state;
    const places = textPlaces(doc);
    const objects: number[] = [];
    doc.descendants((node, place) => {
      if (NodeSelection.isSelectable(node) && !node.isText) objects.push(place);
      return node.type.name !== 'move_list';
    });
    const from = oneOf(places, dice);
    const kind = dice(4);
    const gaps = Array.from({ length: doc.content.size }, (_, place) => doc.resolve(place)).filter(isGap);
    let selection: Selection = TextSelection.create(doc, from);
    if (kind === 0 && objects.length > 0) selection = NodeSelection.create(doc, oneOf(objects, dice));
    else if (kind === 1) {
      const end = dice(8) ? oneOf(places, dice) : doc.content.size - 2; // also behind a game that ends the book
      const ends = [from, end].map((place) => doc.resolve(place)) as [ResolvedPos, ResolvedPos];
      const between = this.view.someProp('createSelectionBetween', (select) => select(this.view, ...ends));
      selection = between ?? TextSelection.between(...ends);
    } else if (gaps.length > 0 && dice(8) === 0) selection = new GapCursor(oneOf(gaps, dice));
    this.view.dispatch(tr.setSelection(selection));
  }

  /** Ends everything that the editor does a moment later. */
  async settle(): Promise<void> {
    vi.advanceTimersByTime(SETTLED_MS);
    await Promise.resolve();
  }

  close(): void {
    vi.useRealTimers();
    this._editor.destroy();
  }
}

/** Whether the arrow keys and a tap can put the cursor between two blocks here. */
const isGap = ($place: ResolvedPos) => (GapCursor as unknown as { valid($place: ResolvedPos): boolean }).valid($place);

/** All places where the cursor can be in a text. */
export function textPlaces(doc: Node): number[] {
  const places: number[] = [];
  doc.descendants((node, place) => {
    if (node.type.name === 'move_list') return false;
    for (let at = place + 1; node.isTextblock && at < place + node.nodeSize; at++) {
      if (doc.resolve(at).parent === node) places.push(at); // otherwise it is within moves
    }
    return true;
  });
  return places;
}

/*
 * Builds the menu of what can be inserted into a book, and carries out the choice on the state
 * that the editor has at that time. Choices that need moves first open the board setup and go on
 * in its callback, while a picture goes through the file chooser. insertWhole finds the place for
 * the new node; where a selection or cursor is set afterwards, this happens in the same
 * transaction, before it is dispatched.
 */
import { MenuItem } from 'prosemirror-menu';
import type { Node, NodeType, Schema } from 'prosemirror-model';
import { NodeSelection, TextSelection, type Transaction } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { canInsert } from '../../../board/annotation/editor-commands.ts';
import { openBoardSetup } from '../../../board/setup/open-setup.ts';
import { translate } from '../../../foundation/i18n/translate.ts';
import { Logger } from '../../../foundation/logger.ts';
import { randomTimeId } from '../../../foundation/util/ids.ts';
import type { BookSettings } from '../../contracts.ts';
import { BLOCKS, type BlockName } from '../../document/block-kinds.ts';
import { makeBlock } from '../../document/book-schema.ts';
import { chooseImage } from './image-upload.ts';
import { insertWhole } from './insert-whole.ts';

/** The part of the editor that the menu needs. */
export interface InsertHost {
  getBookSettings(): BookSettings;
}

const log = new Logger('book-editor');

/** The items for everything that can be inserted into a book, in the order of the menu. */
export function insertItems(schema: Schema, host: InsertHost): MenuItem[] {
  // An item comes as a list of one, or as an empty list if the schema lacks its type, so that the
  // menu below can spread it without a check.
  const { nodes } = schema;
  const item = (type: NodeType | undefined, label: string, title: string, run: (view: EditorView) => void) =>
    type
      ? [new MenuItem({ label, title, enable: (state) => canInsert(state, type), run: (_, __, view) => run(view) })]
      : [];
  // The attributes are a function because they are read only when the moves arrive. Repertoire
  // moves thus get the colour that the book's settings have then, not when the menu was built.
  const block = (label: string, title: string, name: BlockName, attributes = () => ({})) =>
    item(nodes[name], label, title, (view) => askForMoves((pgn) => insertBlock(view, name, attributes(), pgn)));
  // A move list and a board diagram are the same type of node. Only the data-type attribute tells
  // them apart.
  return [
    ...item(nodes.move_list, translate('Move List'), translate('Insert move list'), (view) =>
      askForMoves((pgn) => insertMoves(view, pgn, {})),
    ),
    ...item(nodes.move_list, translate('Board Diagram'), translate('Insert board diagram'), (view) =>
      askForMoves((pgn) => insertMoves(view, pgn, { 'data-type': 'diagram' })),
    ),
    ...item(nodes.chess_problem_group, translate('Chess problem Group'), translate('Insert problem group'), (view) =>
      insertGroup(view),
    ),
    ...block(translate('Chess Problem'), translate('Insert chess problem'), 'chess_problem'),
    ...block(translate('Chess Game'), translate('Insert chess games'), 'chess_game'),
    ...block(translate('Repertoire Moves'), translate('Insert repertoire moves'), 'repertoire_moves', () => ({
      'data-opening-colour': host.getBookSettings().opening_colour === 'black' ? 'black' : 'white',
    })),
    ...item(nodes.image, translate('Image'), translate('Insert image'), () => chooseImage('insert')),
    ...item(nodes.chapter, translate('Chapter'), translate('Insert new chapter'), insertChapter),
    ...item(nodes.hard_break, translate('Newline'), translate('Insert newline'), (view) =>
      insert(view, nodes.hard_break),
    ),
  ];
}

/** Lets the user set up a position or load a game. */
function askForMoves(use: (pgn: string) => void): void {
  openBoardSetup({
    // A position becomes a PGN of two tags without moves, so both callbacks hand over the same
    // kind of text.
    usePositionCallback: (fen) => use(`[SetUp "1"][FEN "${fen}"]`),
    usePgnCallback: (game) => use(game.toPGN()),
  });
}

/** Inserts an empty node. */
export function insert({ state, dispatch }: EditorView, type: NodeType | undefined): void {
  // The node is created without filling in required content, so this suits only types that may be
  // empty, such as a line break.
  if (type) dispatch(insertWhole(state.tr, type.create()));
}

/** Inserts a group and selects it, so that the next problems go into it. */
function insertGroup(view: EditorView): void {
  const { schema, tr } = view.state;
  const group = schema.node('chess_problem_group');
  // insertWhole and choose change this same transaction and return it, which is why it can be
  // dispatched below.
  choose(insertWhole(tr, group), group);
  view.dispatch(tr);
}

function insertMoves(view: EditorView, pgn: string, attributes: Record<string, unknown>): void {
  // The state is read here, after the board setup has answered, so changes made to the book
  // meanwhile are taken into account.
  const { schema, tr } = view.state;
  // The PGN must not be empty, as the library refuses text nodes without text.
  const moves = schema.node('move_list', attributes, schema.text(pgn));
  choose(insertWhole(tr, moves), moves);
  view.dispatch(tr);
}

function insertBlock(view: EditorView, name: BlockName, own: Record<string, unknown>, pgn: string): void {
  const { schema, tr } = view.state;
  // The id comes last, so that the block's own attributes can't override it.
  const block = makeBlock(schema, name, { ...own, 'data-uuid': randomTimeId() }, BLOCKS[name].placeholder(), pgn);
  // Selects the move list inside the block, not the block. insertWhole keeps selected moves, so
  // what is inserted next goes behind them.
  choose(insertWhole(tr, block), block.lastChild?.firstChild);
  view.dispatch(tr);
}

/** Finds a node that the transaction has just inserted. */
function placeOf(inserted: Node | null | undefined, { doc }: Transaction): number {
  // Compares by identity, so an equal node elsewhere in the book isn't mistaken for the new one.
  // The result stays 0 if the node isn't found. Once it is, the search enters no further nodes.
  let place = 0;
  doc.descendants((node, at) => {
    if (node === inserted) place = at;
    return place === 0;
  });
  return place;
}

/** Selects moves or a group. The board then shows the moves. */
const choose = (tr: Transaction, inserted: Node | null | undefined) =>
  tr.setSelection(NodeSelection.create(tr.doc, placeOf(inserted, tr))).scrollIntoView();

/** Inserts a chapter at the cursor, and puts the cursor behind its title. The rest of the open chapter follows it. */
function insertChapter(view: EditorView): void {
  const { schema, selection, tr } = view.state;
  const title = schema.node('chapter_title', null, schema.text(translate('Chapter Title')));
  const chapter = schema.nodes.chapter?.createAndFill(null, title);
  // Depth 2 is the page, below the document and the book. On other kinds of pages, or with the
  // whole book selected, nothing is inserted.
  if (!chapter || !['chapter', 'title_page'].includes(selection.$from.node(2)?.type.name ?? '')) {
    log.error("can't find parent to insert after");
    return;
  }
  insertWhole(tr, chapter);
  // Looks for the title, not the chapter: when a chapter is divided, the new one is joined with
  // the rest of the old one and is then another node. A title of 13 letters has size 15, so 14
  // behind its start is the end of its text.
  const end = placeOf(title, tr) + title.nodeSize - 1;
  view.dispatch(tr.setSelection(TextSelection.create(tr.doc, end)).scrollIntoView());
  view.focus();
}

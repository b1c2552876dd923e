/*
 * Builds random ProseMirror commands that change a book the way its writer could. `someEdit` draws
 * an entry from a weighted table, and the entry wraps a command in a helper that picks where it
 * acts: within a text, across two texts, at a block, or in a game. The helpers draw the place only
 * when the command runs, from the state they are given, so running one again may hit another place
 * and uses up more of the dice. To repeat a run, the same commands must therefore run in the same
 * order on the same states.
 */
import {
  deleteSelection,
  joinBackward,
  lift,
  setBlockType,
  splitBlock,
  toggleMark,
  wrapIn,
} from 'prosemirror-commands';
import { redo, undo } from 'prosemirror-history';
import type { ResolvedPos } from 'prosemirror-model';
import { liftListItem, sinkListItem, splitListItem, wrapInList } from 'prosemirror-schema-list';
import { type Command, type EditorState, TextSelection, type Transaction } from 'prosemirror-state';
import { bookSchema, makeBareNode } from '../../src/books/document/book-schema.ts';
import { joinChapters } from '../../src/books/editor/blocks/block-keys.ts';
import { replaceBook } from '../../src/books/editor/together/replace-book.ts';
import { rewriteText } from '../../src/books/editor/together/rewrite-text.ts';
import type { Move } from '../../src/chess/move.ts';
import type { MoveList } from '../../src/chess/move-list.ts';
import { allNodes } from '../../src/chess/move-list-search.ts';
import type { PgnGame } from '../../src/chess/pgn/pgn-game.ts';
import { type Dice, EVERYTHING, oneOf, readGame, weighted } from '../../src/chess/test-games.ts';
import { book, game, paragraph } from './shared-book.ts';

/** Returns a command that changes the book. `letter` is the text that it types, which occurs nowhere else. */
type Edit = (dice: Dice, letter: string) => Command;

const { nodes, marks } = bookSchema;
/**
 * The whole name must match, so `joinChapters` is tried at the titles of chapters and not at those
 * of games or the book.
 */
const TITLES = /^chapter_title$/;
/**
 * Only `title` is tied to the end of the name, so this finds all types of title along with
 * paragraphs and headings.
 */
const TEXTS = /paragraph|heading|title$/;
const BLOCKS = /paragraph|heading|blockquote|bullet_list|chess_game/;

/**
 * `insertText` replaces what is selected. With a cursor it just types, but through `acrossTexts`
 * it also removes what lies between the two ends.
 */
const type =
  (letter: string): Command =>
  (state, dispatch) =>
    run(state.tr.insertText(letter), dispatch);

/** Commands that change the blocks around the selected text. */
const someFormat = (dice: Dice): Command =>
  oneOf(
    [
      setBlockType(nodes.heading, { level: 1 + dice(6) }),
      setBlockType(nodes.paragraph),
      wrapIn(nodes.blockquote),
      wrapInList(nodes.bullet_list),
      lift,
      splitListItem(nodes.list_item),
      liftListItem(nodes.list_item),
      sinkListItem(nodes.list_item),
    ],
    dice,
  );

/** Everything that a writer does, with its frequency. */
const EDITS: [number, Edit][] = [
  [30, (dice, letter) => inText(dice, 0, type(letter))],
  [6, (dice) => inText(dice, 3, deleteSelection)],
  [5, (dice) => inText(dice, 4, toggleMark(oneOf([marks.strong, marks.em, marks.figurine], dice)))],
  [4, (dice) => inText(dice, 0, splitBlock)],
  [3, (dice) => inText(dice, 0, joinBackward)],
  [8, (dice) => inText(dice, 0, someFormat(dice))],
  [2, (dice) => acrossTexts(dice, someFormat(dice))],
  [2, (dice) => acrossTexts(dice, deleteSelection)],
  [1, (dice, letter) => acrossTexts(dice, type(letter))],
  [3, (dice, letter) => atBlock(dice, (tr, place) => tr.insert(place, paragraph(letter)))],
  [1, (dice, letter) => atBlock(dice, (tr, place) => tr.insert(place, game(`{ ${letter} } *`)))],
  [1, (dice) => atBlock(dice, (tr, place) => tr.delete(place, place + (tr.doc.nodeAt(place)?.nodeSize ?? 0)))],
  [2, (dice) => atBlock(dice, (tr, place) => moveGame(tr, place, dice))],
  [1, (dice, letter) => beginChapter(dice, letter)],
  [1, (dice) => deleteChapter(dice)],
  [2, (dice) => inText(dice, 0, joinChapters, TITLES)],
  [12, (dice) => inGame(dice, (pgn) => playMove(pgn, dice))],
  [4, (dice, letter) => inGame(dice, ({ moveList }) => oneOf(movesIn(moveList), dice)?.setPostCommentArray([letter]))],
  [2, (dice, letter) => inGame(dice, ({ tags }) => tags.set('Event', `${tags.get('Event') ?? ''}${letter}`))],
  [6, () => undo],
  [3, () => redo],
];
/**
 * The weights add up to 99, so typing a letter should come up in about 30 of 99 edits.
 */
const ALL = weighted(EDITS);

/** A random edit. Where its command isn't possible, nothing happens. */
export const someEdit = (dice: Dice, letter: string): Command => oneOf(ALL, dice)(dice, letter);

/**
 * Reports success even if the transaction has no steps, as when `moveGame` finds no game. Without
 * `dispatch` nothing changes, as ProseMirror expects of a command that is only asked whether it is
 * possible.
 */
function run(transaction: Transaction, dispatch?: (transaction: Transaction) => void): boolean {
  dispatch?.(transaction);
  return true;
}

/**
 * The places are in document order, each directly before its node: `nodeAt(place)` is the node
 * itself, and `place + 1` is the start of its content. Only `doc` is needed, so a transaction will
 * do as well as a state.
 */
function placesOf({ doc }: Pick<EditorState, 'doc'>, names: RegExp): number[] {
  const places: number[] = [];
  doc.descendants(({ type }, place) => {
    if (names.test(type.name)) places.push(place);
  });
  return places;
}

/** Runs a command at a random place in a text, with up to `most` letters selected. */
const inText =
  (dice: Dice, most: number, command: Command, texts = TEXTS): Command =>
  (state, dispatch) => {
    const place = oneOf(placesOf(state, texts), dice);
    const size = state.doc.nodeAt(place)?.content.size ?? 0;
    const from = dice(size + 1);
    // Cut off at the end of the text. In a paragraph at place 10 with 5 letters, a `from` of 4 and
    // a roll of 3 give a `to` of 5 instead of 7, so the selection runs from 15 to 16. If `most` is
    // 0, it is a mere cursor.
    const to = Math.min(size, from + dice(most + 1));
    const [$from, $to] = [from, to].map((offset) => state.doc.resolve(place + 1 + offset)) as [
      ResolvedPos,
      ResolvedPos,
    ];
    if (!$from.sameParent($to) || !$from.parent.isTextblock) return false; // within the text of moves
    const selection = new TextSelection($from, $to);
    // The command sees a temporary state that differs only in its selection. Its transaction still
    // fits the caller's state, because the document is the same.
    return command(state.apply(state.tr.setSelection(selection)), dispatch);
  };

/** Runs a command on a selection from one text to the next. */
const acrossTexts =
  (dice: Dice, command: Command): Command =>
  (state, dispatch) => {
    const places = placesOf(state, TEXTS);
    // The last text is left out, because the selection needs another one behind it. Of three
    // texts, the first or the second is drawn.
    const first = dice(places.length - 1);
    const [from, to] = places.slice(first, first + 2).map((place) => {
      return place + 1 + dice((state.doc.nodeAt(place)?.content.size ?? 0) + 1);
    });
    if (from === undefined || to === undefined) return false;
    return command(state.apply(state.tr.setSelection(TextSelection.create(state.doc, from, to))), dispatch);
  };

/**
 * `place` is counted in the document before the edit. An edit with several steps must map it after
 * the first one, as `moveGame` does.
 */
const atBlock =
  (dice: Dice, edit: (tr: Transaction, place: number) => Transaction): Command =>
  (state, dispatch) =>
    run(edit(state.tr, oneOf(placesOf(state, BLOCKS), dice)), dispatch);

/** Drags a random game to a place. */
function moveGame(tr: Transaction, place: number, dice: Dice): Transaction {
  const from = oneOf<number | undefined>(placesOf(tr, /^chess_game$/), dice);
  const game = from === undefined ? null : tr.doc.nodeAt(from);
  if (from === undefined || !game) return tr;
  // The deletion comes first and shifts what is behind it, so the target is mapped. If a game of
  // size 8 leaves place 20, a target of 50 becomes 42, while one of 10 stays.
  return tr.delete(from, from + game.nodeSize).insert(tr.mapping.map(place), game);
}

const deleteChapter =
  (dice: Dice): Command =>
  (state, dispatch) => {
    const places = placesOf(state, /^chapter$/);
    const place = oneOf(places, dice);
    const { nodeSize = 0 } = state.doc.nodeAt(place) ?? {};
    // The last chapter is kept: the command then returns false and dispatches nothing.
    return places.length > 1 && run(state.tr.delete(place, place + nodeSize), dispatch);
  };

/** Adds a chapter behind another one. It has no title yet. */
const beginChapter =
  (dice: Dice, letter: string): Command =>
  (state, dispatch) => {
    const chapter = makeBareNode(bookSchema, 'chapter', makeBareNode(bookSchema, 'chapter_title'), paragraph(letter));
    const place = oneOf(placesOf(state, /^chapter$/), dice);
    // Adding the node's size leads behind the chapter: one at 30 with size 12 gets its new
    // neighbour at 42.
    return run(state.tr.insert(place + (state.doc.nodeAt(place)?.nodeSize ?? 0), chapter), dispatch);
  };

/** Replaces the content of the book, as an import does. The author can't undo this. */
export const importBook =
  (letter: string): Command =>
  (state, dispatch) =>
    run(replaceBook(state, { content: book(paragraph(letter), game('1.d4 d5 *')).content, seen: state.doc }), dispatch);

/** Changes a game as the board does, by writing the whole text of its moves again. */
const inGame =
  (dice: Dice, edit: (game: PgnGame) => unknown): Command =>
  (state, dispatch) => {
    const places = placesOf(state, /^move_list$/);
    if (places.length === 0) return false;
    const place = oneOf(places, dice);
    const pgn = readGame(state.doc.nodeAt(place)?.textContent ?? '');
    // The result is ignored, so an edit must change `pgn` itself. The text is written again even
    // if the edit did nothing.
    edit(pgn);
    const { tr } = state;
    rewriteText(tr, place, pgn.toPGN(EVERYTHING));
    return run(tr, dispatch);
  };

/**
 * Includes the moves of variations. Nodes with `atEnd` are left out, so that no comment is put on
 * them.
 */
const movesIn = (list: MoveList) => allNodes(list.getFirstMove()).filter(({ atEnd }) => !atEnd);

function playMove({ moveList }: PgnGame, dice: Dice): void {
  // Not at the first move of a variation: there, the move beside it could be played a second time.
  const places = allNodes(moveList.getFirstMove()).filter(({ variationParent }) => !variationParent);
  moveList.setCurrentMove(oneOf(places, dice));
  // Without a board or a possible move, there is nothing to draw and the game stays as it is.
  const move = oneOf<Move | undefined>(moveList.getCurrentMove().getBoardState()?.getCandidateMoves() ?? [], dice);
  if (move) moveList.playMove(move);
}

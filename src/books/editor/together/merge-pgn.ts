import type { Move } from '../../../chess/move.ts';
import { MoveList } from '../../../chess/move-list.ts';
import { allNodes } from '../../../chess/move-list-search.ts';
import { moveToOv } from '../../../chess/ovml-move.ts';
import type { PgnGame } from '../../../chess/pgn/pgn-game.ts';
import { PgnParser } from '../../../chess/pgn/pgn-parser.ts';
import { mergeText } from '../../../foundation/util/merge-text.ts';

/** The options to write a game with everything that is in it. */
export const WHOLE = { outputBoardAnnotations: true, zeroMoveHack: true, outputMoveTimes: true, outputEvals: true };

/** A game's moves by the moves that lead to them. For the start, the key is empty. */
type Ways = Map<string, Move>;

/** The annotations of a move: the comments before and after it, including commands, and its NAGs. */
type Notes = [before: string[], after: string[], glyphs: string[]];

/** A list before both sides' changes, if it is known. */
type Items = string[] | undefined;

/**
 * Merges the changes that two people have made to a game at the same time. `base` is the game before the changes, if it
 * is known. Different moves in the same position become variations. Undefined if a text isn't a valid game, or if the
 * games begin with different positions.
 */
export function mergePgn(base: string | undefined, theirs: string, ours: string): string | undefined {
  const [old, merged, own] = [base ?? '', theirs, ours].map(readGame);
  if (!merged || !own || merged.startFen !== own.startFen || (base !== undefined && !old)) return undefined;
  for (const name of new Set([...(old?.tags.keys() ?? []), ...own.tags.keys()])) {
    const text = mergeTag(old && (old.tags.get(name) ?? ''), merged.tags.get(name) ?? '', own.tags.get(name) ?? '');
    if (text) merged.tags.set(name, text);
    else merged.tags.delete(name);
  }
  const ownWays = waysOf(own.moveList);
  const oldWays = old ? waysOf(old.moveList) : new Map<string, Move>();
  deleteMoves(merged.moveList, oldWays, ownWays);
  for (const [way, move] of ownWays) {
    const [before, now] = [oldWays.get(way), notesOf(move)];
    if (before && isEqual(notesOf(before), now)) continue;
    const place = reach(merged.moveList, own.moveList.getPathToMove(move), (added, from) =>
      write(added, notesOf(from)),
    );
    const [was, said] = [old && notesOf(before), notesOf(place)];
    write(place, [
      mergeComments(was?.[0], said[0], now[0]),
      mergeComments(was?.[1], said[1], now[1]),
      mergeItems(was?.[2], said[2], now[2]),
    ]);
  }
  return merged.toPGN(WHOLE);
}

/** Merges names by letters. Results, dates and numbers stay as one side has them: mixed, they would be wrong. */
function mergeTag(base: string | undefined, theirs: string, ours: string): string {
  if (/\p{L}/u.test(theirs + ours)) return mergeText(base, theirs, ours);
  return ours === (base ?? '') ? theirs : ours;
}

/** Reads a game. Merges equal moves in the same position, and moves the comments before the first move to the start. */
function readGame(pgn: string): PgnGame | undefined {
  const { errorString, pgnGames } = new PgnParser().parsePGN(pgn);
  const [game] = pgnGames;
  if (errorString || pgnGames.length !== 1 || !game) return undefined;
  const list = new MoveList(game.startFen);
  const first = game.moveList.getFirstMove();
  for (const move of allNodes(game.moveList.getListStart())) {
    if (move.atEnd) continue;
    const place = reach(list, game.moveList.getPathToMove(move));
    const [said, after, glyphs] = notesOf(move);
    addNotes(move === first ? list.getListStart() : place, [said, [], []]);
    addNotes(place, [[], after, glyphs]);
  }
  game.moveList = list;
  return game;
}

function waysOf(list: MoveList): Ways {
  const wayTo = new Map<Move | undefined, string>();
  const ways: Ways = new Map();
  for (const move of allNodes(list.getListStart())) {
    if (move.atEnd) continue;
    const way = move.atStart ? '' : `${wayTo.get(move.prev)} ${move.toLALG()}`;
    wayTo.set(move, way);
    if (!ways.has(way)) ways.set(way, move);
  }
  return ways;
}

/** Deletes the lines that our side has deleted, unless the other side has changed something in them. */
function deleteMoves(theirs: MoveList, oldWays: Ways, ownWays: Ways): void {
  const theirWays = [...waysOf(theirs)];
  let gone = '';
  for (const [way, move] of theirWays) {
    if (ownWays.has(way) || !oldWays.has(way) || (gone && way.startsWith(gone))) continue;
    const line = theirWays.filter(([other]) => `${other} `.startsWith(`${way} `));
    const isAsBefore = line.every(
      ([other, node]) => oldWays.has(other) && isEqual(notesOf(oldWays.get(other)), notesOf(node)),
    );
    if (!isAsBefore || move.variations?.length) continue; // its variations would be deleted with it
    theirs.deleteLineToEnd(move);
    gone = `${way} `;
  }
}

/** Plays moves from the start on, and adds those that are missing. Returns the last one. */
function reach(list: MoveList, path: Move[], useNew?: (place: Move, move: Move) => void): Move {
  list.setCurrentMove(list.getFirstMove());
  return path.reduce((_, move) => {
    const played = move.clone();
    const place = list.playMove(played);
    if (place === played) useNew?.(place, move);
    return place;
  }, list.getListStart());
}

function notesOf(move: Move | undefined): Notes {
  const { pc = [], ac = [], n = [] } = move ? moveToOv(move) : {};
  return [pc.flatMap(splitMarks), ac.flatMap(splitMarks), n.map(String)];
}

/** Gives each arrow and each marked square a command of its own. */
function splitMarks(comment: string): string[] {
  const commands = comment.replace(/(\[%c[as]l )([^\]]+)\]/g, (_, start, marks: string) =>
    marks
      .split(',')
      .map((mark) => `${start}${mark}]`)
      .join(''),
  );
  return commands.split(/(?<=\])(?=\[%)/);
}

function write(move: Move, [before, after, glyphs]: Notes): void {
  move.preArrows = move.preSquares = move.postArrows = move.postSquares = undefined;
  move.eval = move.thinkTime = move.timeRemaining = undefined;
  move.setPreCommentArray(before);
  move.setPostCommentArray(after);
  move.nags = glyphs.length > 0 ? glyphs.map(Number) : undefined;
}

const addNotes = (move: Move, notes: Notes) =>
  write(move, notesOf(move).map((own, i) => [...own, ...(notes[i] ?? [])]) as Notes);

/**
 * Merges the comments on one side of a move. Their texts are merged by letters into a single comment, which they become
 * anyway once somebody edits them. Commands, such as arrows, are merged as a whole.
 */
function mergeComments(base: Items, theirs: string[], ours: string[]): string[] {
  if (isEqual(base, theirs)) return ours;
  if (isEqual(base, ours)) return theirs;
  const all = mergeItems(base, theirs, ours);
  const [old, other, own] = [base, theirs, ours].map((items) => items?.filter(isText).map((text) => text.trim()));
  if (!other || !own || (!old && other.length + own.length > 2)) return all;
  const text = mergeText(old?.join(' '), other.join(' '), own.join(' '));
  return [...(text ? [text] : []), ...all.filter((item) => !isText(item))];
}

const isText = (comment: string) => !comment.startsWith('[%');

/** Keeps what both sides have left of a list, and then what either has added. */
function mergeItems(base: Items, theirs: string[], ours: string[]): string[] {
  const kept = theirs.filter((item) => ours.includes(item) || !base?.includes(item));
  return [...kept, ...ours.filter((item) => !base?.includes(item) && !theirs.includes(item))];
}

export const isEqual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

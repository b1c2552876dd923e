import { INITIAL_FEN } from './board-state.ts';
import { Move } from './move.ts';
import { MoveList } from './move-list.ts';
import { allNodes } from './move-list-search.ts';
import { PgnGame } from './pgn/pgn-game.ts';
import { PgnParser, type PgnParserOptions } from './pgn/pgn-parser.ts';
import { opponentOf } from './piece.ts';

/** The options with which a game is written whole. */
export const EVERYTHING = { outputMoveTimes: true, outputEvals: true, outputBoardAnnotations: true };

/** The first game of a text that must be readable. */
export function readGame(text: string, options?: PgnParserOptions): PgnGame {
  const { pgnGames, errorString } = new PgnParser(options).parsePGN(text);
  if (!pgnGames[0]) throw new Error(`${errorString ?? 'No game'} in ${text}`);
  return pgnGames[0];
}

/** The moves of such a game. */
export const readMoves = (text: string, options?: PgnParserOptions): MoveList => readGame(text, options).moveList;

/** A tree's text with single blanks, for comparing. */
export const plainPgn = (list: MoveList): string => list.toPGN(EVERYTHING).replace(/\s+/g, ' ').trim();

/** The first node, in any line, whose text is the given one. */
export function findMove(list: MoveList, san: string): Move {
  const node = allNodes(list.getListStart()).find((other) => other.toSAN() === san);
  if (!node) throw new Error(`${san} is not in the game`);
  return node;
}

/** Gives whole numbers from 0 up to below a bound. */
export type Dice = (below: number) => number;

/** Dice that fall the same way for the same seed. */
export function seeded(seed: number): Dice {
  let state = seed;
  return (below) => {
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff;
    return (state >> 8) % below;
  };
}

/** One of the items, by chance. */
export const oneOf = <T>(items: readonly T[], dice: Dice): T => items[dice(items.length)] as T;

/** Each item as often as its weight says, for `oneOf`. */
export const weighted = <T>(items: readonly (readonly [weight: number, item: T])[]): T[] =>
  items.flatMap(([weight, item]) => Array<T>(weight).fill(item));

const STARTS = [
  INITIAL_FEN,
  'r3k2r/p1ppqpb1/bn2pnp1/3PN3/Pp2P3/2N2Q1p/1PPBBPPP/R3K2R b KQkq a3 0 17',
  '1n2k1n1/PPP4P/8/1Q4Q1/1q4q1/8/ppp4p/1N2K1N1 w - - 3 60',
  '8/8/4k3/8/2p1p3/8/1P1P1P2/4K3 b - - 0 0',
];
const WORDS = [
  'good',
  ' wide ',
  'a } b',
  '[%foo x] y',
  'a\n% b',
  'a\n} b',
  '{ nested',
  '$1 (x) 1. e4 ; 1-0 [',
  '♞ ± "',
];
const MARKS = ['[%cal Ge2e4,Rd2d4]', '[%csl Yd5]', '[%cal #00ff00g1f3][%csl Ba1]'];

/** A game with all that a game can hold, edited as a user would: lines inside lines, some promoted, some cut. */
export function randomGame(dice: Dice, steps = 60): PgnGame {
  const list = new MoveList(oneOf(STARTS, dice));
  for (let step = 0; step < steps; step++) {
    const nodes = allNodes(list.getListStart());
    if (dice(4) === 0) list.setCurrentMove(oneOf(nodes, dice));
    if (dice(25) === 0) list.promoteVariation(oneOf(nodes, dice));
    if (dice(90) === 0) list.deleteLineToEnd(oneOf(nodes, dice));
    const move = randomMove(list.getCurrentMove(), dice);
    if (move) annotate(list.insertNewMove(move, { addDuplicateAsVariation: true }), dice);
  }
  for (const node of allNodes(list.getListStart())) if (node.atStart || node.atEnd) annotateBefore(node, dice);
  const tags = new Map([...PgnGame.defaultTags, ['Event', `${oneOf(WORDS, dice)}\\`]]);
  return new PgnGame({ moveList: list, tags });
}

/** Now and then a pass, or a second move of the same side. */
function randomMove(place: Move, dice: Dice): Move | undefined {
  const state = place.clone({ position: true }).getBoardState();
  if (!state?.isKingSafe(opponentOf(state.toMove))) return undefined;
  const isQuiet = state.isKingSafe();
  if (isQuiet && dice(30) === 0) return Move.createFromLalg('--');
  return oneOf(state.getCandidateMoves(isQuiet && dice(30) === 0 ? opponentOf(state.toMove) : state.toMove), dice);
}

function annotateBefore(node: Move, dice: Dice): void {
  if (dice(6) === 0) node.setPreCommentArray([oneOf(WORDS, dice), dice(2) ? oneOf(MARKS, dice) : '']);
}

function annotate(move: Move, dice: Dice): void {
  annotateBefore(move, dice);
  if (dice(4) === 0) move.setPostCommentArray([oneOf(WORDS, dice), oneOf(dice(2) ? MARKS : WORDS, dice)]);
  if (dice(6) === 0) move.nags = [1 + dice(20), 200 + dice(25)];
  if (dice(5) === 0) move.thinkTime = dice(900) / 10;
  if (dice(5) === 0) move.timeRemaining = dice(400_000);
  if (dice(5) === 0) move.eval = { isMate: dice(4) === 0, score: dice(600) - 300, depth: 1 + dice(30) };
}

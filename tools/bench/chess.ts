// Compares the chess model with chess.js, on the same games and positions.
import { deepStrictEqual, strictEqual } from 'node:assert';
import { Chess } from 'chess.js';
import { BoardState } from '../../src/chess/board-state.ts';
import { MoveList } from '../../src/chess/move-list.ts';
import { PgnGame } from '../../src/chess/pgn/pgn-game.ts';
import { PgnParser } from '../../src/chess/pgn/pgn-parser.ts';
import { countMovePaths, legalMoves } from '../../src/chess/rules/legal-moves.ts';
import { play, takeBack } from '../../src/chess/rules/playing.ts';
import { randomFrom } from '../random.ts';

const GAMES = 2000;
const PLIES = 80;
/** Fewer, because chess.js would take ten seconds to write them all. */
const GAMES_WRITTEN = 200;
/** The least that a race has: rounds, ms in all, and ms in one side's turn. */
const RACE = { rounds: 5, time: 8000, turn: 200 };
const GOAL_RATIO = 50;
const GOAL_BYTES = 150;
const MIDDLEGAME = 'r3k2r/p1ppqpb1/bn2pnp1/3PN3/1p2P3/2N2Q1p/PPPBBPPP/R3K2R w KQkq - 0 1';

const random = randomFrom(1);
let moveCount = 0;

function randomGame(round: number): string {
  const moveList = new MoveList();
  const state = new BoardState(BoardState.INITIAL_FEN);
  for (let ply = 0; ply < PLIES; ply++) {
    const moves = state.getCandidateMoves();
    const move = moves[Math.floor(random() * moves.length)];
    if (!move) break;
    state.playMove(move, { copyState: false });
    moveList.insertNewMove(move);
    moveCount++;
  }
  const game = new PgnGame({ moveList, tags: PgnGame.makeDefaultTags() });
  game.setTag('Round', String(round));
  return game.toPGN();
}

const texts = Array.from({ length: GAMES }, (_, i) => randomGame(i + 1));
const file = texts.join('\n\n');

const read = () => new PgnParser().parsePGN(file).pgnGames;

/** Reads the games one by one, because chess.js can't read a whole file. */
function peerRead(): Chess[] {
  return texts.map((text) => {
    const game = new Chess();
    game.loadPgn(text);
    return game;
  });
}

/** Repeats some work for at least `least` ms. Returns how often a second it was done, and how many ms it took. */
function takeTurn(work: () => unknown, least: number): { rate: number; time: number } {
  const start = performance.now();
  for (let runs = 1; ; runs++) {
    work();
    const time = performance.now() - start;
    if (time >= least) return { rate: (runs / time) * 1000, time };
  }
}

function printRow(name: string, ours: number, peer: number, ratio: number, goal = ''): void {
  const figures = [ours, peer].map((value) => Math.round(value).toLocaleString('en'));
  printCells(name, ...figures, ratio.toFixed(1), goal);
}

function printCells(name: string, ...cells: string[]): void {
  const goal = cells.pop();
  console.log(`${name.padEnd(34)}${cells.map((cell) => cell.padStart(12)).join('')}   ${goal}`.trimEnd());
}

const verdict = (goal: string, isMet: boolean) => `${goal}: ${isMet ? 'met' : 'MISSED'}`;

type Round = [ours: number, peer: number, ratio: number];

/**
 * In each round, both sides take a turn of the same length, and the round with the median ratio counts. The best single
 * run would flatter the faster side: only a short run can slip between two garbage collections, or two busy spells.
 */
function race(name: string, count: number, ours: () => unknown, peer: () => unknown, goal?: number): void {
  const rounds: Round[] = [];
  for (const end = performance.now() + RACE.time; rounds.length < RACE.rounds || performance.now() < end; ) {
    const peerTurn = takeTurn(peer, RACE.turn);
    const { rate } = takeTurn(ours, peerTurn.time);
    rounds.push([count * rate, count * peerTurn.rate, rate / peerTurn.rate]);
  }
  const middle = rounds.sort((a, b) => a[2] - b[2])[(rounds.length - 1) >> 1] as Round;
  printRow(name, ...middle, goal ? verdict(`${goal} times`, middle[2] >= goal) : '');
}

/** Counts move paths like chess.js, which must play a move to know that it is legal. So it plays the last ones. */
function playMovePaths(state: BoardState, depth: number): number {
  let count = 0;
  for (const move of legalMoves(state, state.toMove)) {
    const undo = play(state, move);
    count += depth > 1 ? playMovePaths(state, depth - 1) : 1;
    takeBack(state, move, undo);
  }
  return count;
}

/** `paths` is the published number of move paths. */
function racePaths(name: string, fen: string, depth: number, paths: number): void {
  const counted = (count: (state: BoardState, depth: number) => number) => () =>
    strictEqual(count(new BoardState(fen), depth), paths);
  const peer = () => strictEqual(new Chess(fen).perft(depth), paths);
  race(`move paths a second, ${name}`, paths, counted(countMovePaths), peer, GOAL_RATIO);
  race('  with the last moves played too', paths, counted(playMovePaths), peer);
}

function heapSize(): number {
  for (let i = 0; i < 3; i++) globalThis.gc?.(); // one collection leaves some of the races' games behind
  const { heapUsed, arrayBuffers } = process.memoryUsage();
  return heapUsed + arrayBuffers;
}

/**
 * Returns the games that `reader` makes, and how many bytes they take for each move. A second copy is weighed. Making
 * the first one may free what earlier work has left behind, and it would seem lighter by that much.
 */
function weigh<T>(reader: () => T): [games: T, bytes: number] {
  const copies = [reader()];
  const before = heapSize();
  copies.push(reader());
  const bytes = (heapSize() - before) / moveCount;
  return [copies[0] as T, bytes];
}

/** The moves of a game's text, whatever its layout. */
const movesOf = (text: string) => text.slice(text.lastIndexOf(']')).match(/[A-Za-z][^\s.]+/g);

function compareKeptGames(): void {
  const [games, bytes] = weigh(read);
  const [peerGames, peerBytes] = weigh(peerRead);
  const write = (count: number) => games.slice(0, count).map((game) => game.toPGN());
  const peerWrite = (count: number) => peerGames.slice(0, count).map((game) => game.pgn());
  // Both have understood every move, and write the same ones.
  deepStrictEqual(write(GAMES), texts);
  deepStrictEqual(peerWrite(GAMES).map(movesOf), texts.map(movesOf));
  printRow('bytes a move', bytes, peerBytes, peerBytes / bytes, verdict(`${GOAL_BYTES} bytes`, bytes <= GOAL_BYTES));
  race(
    'games written a second',
    GAMES_WRITTEN,
    () => write(GAMES_WRITTEN),
    () => peerWrite(GAMES_WRITTEN),
  );
}

console.log(`${GAMES} games, ${moveCount} moves; the median of several rounds\n`);
printCells('', 'ours', 'chess.js', 'ratio', 'goal');
race('games read a second', GAMES, read, peerRead, GOAL_RATIO);
racePaths('start', BoardState.INITIAL_FEN, 4, 197_281);
racePaths('middlegame', MIDDLEGAME, 3, 97_862);
compareKeptGames();

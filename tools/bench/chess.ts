// The chess model beside chess.js, on the same games and positions.
import { deepStrictEqual } from 'node:assert';
import { Chess } from 'chess.js';
import { BoardState } from '../../src/chess/board-state.ts';
import { MoveList } from '../../src/chess/move-list.ts';
import { PgnGame } from '../../src/chess/pgn-game.ts';
import { PgnParser } from '../../src/chess/pgn-parser.ts';
import { countMovePaths } from '../../src/chess/rules.ts';
import { randomFrom } from '../tactics/random.ts';

const GAMES = 2000;
const PLIES = 80;
/** A race has at least this many rounds, and goes on for at least this many milliseconds. */
const RACE = { rounds: 3, time: 8000 };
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

/** chess.js takes one game at a time, so it gets the file cut up already. */
function peerRead(): Chess[] {
  return texts.map((text) => {
    const game = new Chess();
    game.loadPgn(text);
    return game;
  });
}

/** The seconds of the fastest run among those that begin within a quarter of a second. */
function fastest(work: () => unknown): number {
  let best = Number.POSITIVE_INFINITY;
  for (const end = performance.now() + 250; performance.now() < end; ) {
    const start = performance.now();
    work();
    best = Math.min(best, performance.now() - start);
  }
  return best / 1000;
}

function printRow(name: string, ours: number, peer: number, ratio: number, goal = ''): void {
  const figures = [ours, peer].map((value) => Math.round(value).toLocaleString('en'));
  printCells(name, ...figures, ratio.toFixed(1), goal);
}

function printCells(name: string, ...cells: string[]): void {
  const goal = cells.pop();
  console.log(`${name.padEnd(32)}${cells.map((cell) => cell.padStart(12)).join('')}   ${goal}`.trimEnd());
}

const verdict = (goal: string, isMet: boolean) => `${goal}: ${isMet ? 'met' : 'MISSED'}`;

/** Both take turns, so that a busy spell of the machine does not hit one alone. */
function race(name: string, count: number, ours: () => unknown, peer: () => unknown, goal?: number): void {
  const best = { ours: 0, peer: 0 };
  for (let round = 0, end = performance.now() + RACE.time; round < RACE.rounds || performance.now() < end; round++) {
    best.ours = Math.max(best.ours, count / fastest(ours));
    best.peer = Math.max(best.peer, count / fastest(peer));
  }
  const ratio = best.ours / best.peer;
  printRow(name, best.ours, best.peer, ratio, goal ? verdict(`${goal} times`, ratio >= goal) : '');
}

function racePaths(name: string, fen: string, depth: number): void {
  const ours = () => countMovePaths(new BoardState(fen), depth);
  const peer = () => new Chess(fen).perft(depth);
  deepStrictEqual(ours(), peer());
  race(`move paths a second, ${name}`, ours(), ours, peer, GOAL_RATIO);
}

function heapSize(): number {
  globalThis.gc?.();
  const { heapUsed, arrayBuffers } = process.memoryUsage();
  return heapUsed + arrayBuffers;
}

/** The games that a reader makes, and the memory that they hold for each move. */
function weigh<T>(reader: () => T): [games: T, bytes: number] {
  const before = heapSize();
  const games = reader();
  return [games, (heapSize() - before) / moveCount];
}

function compareKeptGames(): void {
  const [games, bytes] = weigh(read);
  const [peerGames, peerBytes] = weigh(peerRead);
  const write = () => games.map((game) => game.toPGN());
  deepStrictEqual(write(), texts);
  printRow('bytes a move', bytes, peerBytes, peerBytes / bytes, verdict(`${GOAL_BYTES} bytes`, bytes <= GOAL_BYTES));
  race('games written a second', GAMES, write, () => peerGames.map((game) => game.pgn()));
}

console.log(`${GAMES} games, ${moveCount} moves; the best of several runs\n`);
printCells('', 'ours', 'chess.js', 'ratio', 'goal');
race('games read a second', GAMES, read, peerRead, GOAL_RATIO);
racePaths('start', BoardState.INITIAL_FEN, 4);
racePaths('middlegame', MIDDLEGAME, 3);
compareKeptGames();

/*
 * Checks what is left of a client's unchecked command before an engine or an analysis gets it. Odd
 * numbers are brought into range and unknown fields dropped, while an impossible position or move
 * makes the whole result undefined. Several cases carry a line break and `quit`, which must not
 * get through as a second engine command.
 */
import { expect, test } from 'vitest';
import { readGame, readSearch } from './engine-input.ts';

const START = 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq - 0 1';
const nothingElse = { cmd: 'bestmove', fen: START };
/**
 * What the bare command gives. The cases below name only what differs from it.
 */
const untouched = { fen: START, ms: 5000, limits: '', lines: 1, threads: 1 };

// `movetime` is in seconds: 0.5 gives 500 ms, 1e9 is cut to 120,000 and -1 raised to 10. A depth
// alone lifts the time to the maximum, but with a `movetime` of 2 both limits hold.
test.each([
  [{}, {}],
  [{ engine: 'x\nquit', id: '1\nquit', other: 'quit' }, {}],
  [{ fen: `${START}\nquit` }, {}],
  [{ fen: `${START} moves e2e4` }, {}],
  [
    { movetime: 0.5, multipv: 3, threads: 2 },
    { ms: 500, lines: 3, threads: 2 },
  ],
  [
    { movetime: 1e9, multipv: 1e9 },
    { ms: 120_000, lines: 218 },
  ],
  [{ movetime: -1, multipv: -1, threads: '1\nquit' }, { ms: 10 }],
  [{ movetime: '1\nquit', multipv: [], threads: {} }, { ms: 10 }],
  [{ depth: 9.9 }, { ms: 120_000, limits: 'depth 9' }],
  [{ depth: '9 infinite\nquit' }, {}],
  [
    { depth: 99, movetime: 2, searchmoves: ['a2a3', 'h2h3'] },
    { ms: 2000, limits: 'depth 60 searchmoves a2a3 h2h3' },
  ],
  [{ cmd: 'infinite', depth: 3, movetime: 1 }, { ms: 120_000 }],
])('a search with %j reaches the engine with %j', (command, expected) => {
  expect(readSearch({ ...nothingElse, ...command })).toEqual({ ...untouched, ...expected });
});

test.each([
  { fen: undefined },
  { fen: ['8/8/8/8/8/8/8/KR5k w - - 0 1'] },
  { fen: 'quit' },
  { fen: '8/8/8/8/8/8/8/K7 w - - 0 1' },
  { fen: '8/8/8/8/8/8/8/KR5k w - - 0 1' },
  { fen: 'P6k/8/8/8/8/8/8/K7 w - - 0 1' },
  { fen: 'QQQQQQQQ/QQQQQQQQ/8/8/8/8/7p/K6k w - - 0 1' },
  { searchmoves: 'a2a3' },
  { searchmoves: [] },
  { searchmoves: ['a2a3', 'a2a5'] },
  { searchmoves: ['a2a3\nquit'] },
  { searchmoves: [['a2a3']] },
  { searchmoves: Array(219).fill('a2a3') },
])('a search with %j reaches no engine', (command) => {
  expect(readSearch({ ...nothingElse, ...command })).toBeUndefined();
});

// A game has one ply more than moves, because the position after the last move is analysed too. So
// even an empty game gives one, without a move.
test.each([
  [{ moves: ['e2e4', 'e7e5'] }, ['e2e4', 'e7e5', undefined]],
  [{ moves: [] }, [undefined]],
  [{ moves: ['e2e4', 'e2e4'] }, undefined],
  [{ moves: ['e2e4\nquit'] }, undefined],
  [{ moves: 'e2e4' }, undefined],
  [{ moves: ['e2e4'], fen: '8/8/8/8/8/8/8/K7 w - - 0 1' }, undefined],
  [{ moves: Array.from({ length: 601 }, (_, i) => ['g1f3', 'g8f6', 'f3g1', 'f6g8'][i % 4]) }, undefined],
])('of the game %j these moves are analysed: %j', (command, moves) => {
  expect(readGame(command)?.map(({ moveMade }) => moveMade)).toEqual(moves);
});

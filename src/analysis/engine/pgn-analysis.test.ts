/*
 * Runs `analysePgn` against an engine that answers from a script, and checks which searches it
 * asks for and which variations it leaves in the game. A position is first searched freely, with
 * more lines if needed; then the game's own moves that no line covers are searched by name through
 * `searchmoves`. The scripts use that field to tell the two kinds of search apart, and `asked`
 * records the parameters in order.
 */
import { expect, test } from 'vitest';
import type { Move } from '../../chess/move.ts';
import type { SearchParams, SearchRequest } from './commands.ts';
import { analysePgn, type PgnAnalysisOptions } from './pgn-analysis.ts';
import type { EngineLine } from './uci-line.ts';

type Lines = Record<number, EngineLine>;
/** An engine whose answers the test gives. Notes how it was asked. */
class ScriptedEngine {
  readonly asked: SearchParams[] = [];
  private readonly _answer: (params: SearchParams, fen: string) => string[];
  constructor(answer: (params: SearchParams, fen: string) => string[]) {
    this._answer = answer;
  }
  async requestBestMovePromise({ fen = '', searchParams = {} }: SearchRequest) {
    // A deep copy, so that later changes to the same object can't alter the record. Fields that
    // are undefined drop out on the way.
    this.asked.push(JSON.parse(JSON.stringify(searchParams)));
    const lines: Lines = {};
    // Lines are numbered from 1, so the first text of the answer becomes the best line.
    for (const [i, text] of this._answer(searchParams, fen).entries()) lines[i + 1] = readLine(text, fen);
    return { line: { bestMove: '', fen }, lines };
  }
}

/** "35 e2e4 e7e5", or "#3 e2e4" for a mate. */
function readLine(text: string, fen: string): EngineLine {
  const [score = '', ...pv] = text.split(' ');
  // For "#-2 a2a3" the sign is removed and the score is -2 with `isMate` set: the side is being
  // mated in two.
  return { fen, pv, isMate: score.startsWith('#'), score: Number(score.replace('#', '')) };
}

const WHITE = 0;
/** The variations of a move with their scores: "30 e2e4 e7e5". */
const written = (node: Move | undefined) =>
  (node?.variations ?? []).map((head) => `${head.eval?.score} ${lineOf(head)}`);
function lineOf(head: Move): string {
  const moves: string[] = [];
  // The list closes with a node that is no move; `atEnd` stops the loop before it.
  for (let node: Move | undefined = head; node && !node.atEnd; node = node.next) moves.push(node.toLALG());
  return moves.join(' ');
}

async function analyse(engine: ScriptedEngine, options: PgnAnalysisOptions, startPly?: number) {
  // `options` comes last, so a test that gives its own `searchParams` replaces these defaults
  // entirely.
  const list = await analysePgn(engine, { searchParams: { multipv: 2, movetime: 0.5 }, ...options }, null, startPly);
  return list?.getFirstMove();
}

/**
 * Builds numbered-off answers: `fives(30, 20, 10, 0, -10)(2)` gives "30 a2a3" and "20 b2b3".
 */
const fives =
  (...scores: (number | string)[]) =>
  (count: number) =>
    ['a2a3', 'b2b3', 'c2c3', 'd2d3', 'e2e3'].map((move, i) => `${scores[i]} ${move}`).slice(0, count);

// The script returns the same lines however many are asked for, so the count doubles until the
// analysis gives up. A spread of 40, from 30 to -10, asks for more; one of 60, from 30 to -30,
// stops at five.
test.each([
  ['all good', fives(300, 290, 280, 270, 260), [5, 10, 20]],
  ['all close', fives(30, 20, 10, 0, -10), [5, 10, 20]],
  ['one far behind', fives(30, 20, 10, 0, -30), [5]],
  ['a clear best and others poor', fives(400, 100, 90, 80, 70), [5]],
  ['mates in more than one', fives('#1', '#2', '#2', '#3', '#3'), [5, 10, 20, 40]],
  ['a mate in one at the end', fives('#1', '#1', '#1', '#1', '#1'), [5]],
  ['getting mated at the end', fives(0, 0, 0, 0, '#-2'), [5]],
  ['only four lines', () => fives(300, 300, 300, 300)(4), [5]],
])('%s: lines are added until the good moves are told apart', async (_name, lines, counts) => {
  const engine = new ScriptedEngine(({ searchmoves }) => (searchmoves ? [] : lines(5)));
  await analyse(engine, { pgn: '1.e4', problemToMove: WHITE, searchParams: { multipv: 5, movetime: 0.5 } });
  const searches = engine.asked.filter(({ searchmoves }) => !searchmoves);
  expect(searches).toEqual(counts.map((multipv) => ({ multipv, movetime: multipv / 2 })));
});

// In the third case a2a4 heads two variations but is searched once. In the fourth, e2e4 and h2h4
// already have lines, so only a2a4 is left. A pass is not searched at all.
test.each([
  ['1.e4', ['30 d2d4', '20 c2c4'], {}, ['e2e4']],
  ['1.e4', ['30 e2e4', '20 c2c4'], {}, undefined],
  ['1.e4 (1.a4) (1.h4 e5) (1.a4 e5)', ['30 d2d4', '20 c2c4'], {}, ['e2e4', 'a2a4', 'h2h4']],
  ['1.e4 (1.a4) (1.h4)', ['30 e2e4', '20 h2h4'], {}, ['a2a4']],
  ['1.e4 (1.a4)', ['30 e2e4', '20 c2c4'], { analyseVariationHeads: false }, undefined],
  ['1.--', ['30 e2e4', '20 c2c4'], {}, undefined],
])('%s with the lines %j and %j: the moves that lack a line are searched', async (pgn, lines, options, searchmoves) => {
  const engine = new ScriptedEngine((params) => params.searchmoves?.map((move) => `0 ${move}`) ?? lines);
  await analyse(engine, { pgn, ...options });
  const multipv = searchmoves?.length ?? 0;
  // Without missing moves there is no second search, and `asked[1]` is undefined. Three missing
  // moves give a `multipv` of 3 and a `movetime` of 1.5.
  expect(engine.asked[1]).toEqual(searchmoves && { multipv, movetime: multipv / 2, searchmoves });
});

test('the lines become variations, sorted with those of the game, and a line with an illegal move leaves no trace', async () => {
  const engine = new ScriptedEngine(({ searchmoves }) =>
    searchmoves ? ['-40 a2a4 e7e5', '25 e2e4 c7c5'] : ['35 d2d4 d7d5 c2c4', '30 c2c4 e2e4'],
  );
  const move = await analyse(engine, { pgn: '1.e4 (1.a4 d5)' });
  // The line c2c4 e2e4 is dropped whole, its legal first move included. The game's own 1.a4 d5
  // takes the score -40 but keeps its reply d7d5 instead of the engine's e7e5.
  expect(written(move)).toEqual(['35 d2d4 d7d5 c2c4', '25 e2e4 c7c5', '-40 a2a4 d7d5']);
  // The engine's c7c5 belongs to a variation; the game itself still ends after 1.e4.
  expect(move?.next?.atEnd).toBe(true);
});

test.each([
  [{}, ['w', 'w', 'b']],
  [{ analyseVariationHeads: false }, ['w', 'b']],
  [{ analyseVariationHeads: false, analyseAllVariations: true }, ['w', 'w', 'b', 'b']],
])('with %j the positions searched have to move: %j', async (options, sides) => {
  const seen: string[] = [];
  const engine = new ScriptedEngine(({ searchmoves }, fen) => {
    // Searches by name are left out, as they would list a position a second time.
    if (!searchmoves) seen.push(fen.split(' ')[1] ?? '');
    return [];
  });
  await analyse(engine, { pgn: '1.e4 (1.a4 d5) e5', ...options });
  expect(seen).toEqual(sides);
});

test('a first search that fails is made again; the others end the analysis', async () => {
  const failures = ['search', 'search', 'completion'];
  const engine = new ScriptedEngine(({ searchmoves }) => {
    if (failures[0] === (searchmoves ? 'completion' : 'search')) throw new Error(`timeout ${failures.shift()}`);
    return [];
  });
  await expect(analyse(engine, { pgn: '1.e4' })).rejects.toThrow('timeout completion');
  // Two failed searches, a third that succeeds, and the failing search by name make four requests.
  expect(engine.asked).toHaveLength(4);
});

// Moves count from 1, so starting at 2 leaves only the position before 1...e5. In the last case
// the pass is skipped and only the position before 2.Re2 is searched.
test.each([
  ['1.e4 e5', 3, 0],
  ['1.e4 e5', 2, 1],
  ['1.e4 e5', 0, 2],
  ['[FEN "4k3/8/8/8/8/8/8/3KR3 b - - 0 1"] 1...-- 2.Re2', 0, 1],
])('of %s from move %i on, %i positions are searched', async (pgn, startPly, count) => {
  const engine = new ScriptedEngine(({ searchmoves }) => (searchmoves ? [] : ['0 a1a1']));
  expect(await analyse(engine, { pgn }, startPly)).toBeDefined();
  expect(engine.asked.filter(({ searchmoves }) => !searchmoves)).toHaveLength(count);
});

// Missing text, two games in one text and an illegal move all give null instead of an error.
test.each([undefined, '', '1.e4 * 1.d4 *', '1.e5'])('%j is not one game', async (pgn) => {
  expect(await analysePgn(new ScriptedEngine(() => []), { pgn })).toBeNull();
});

/*
 * Checks when a problem in a changed book keeps its number, and how much of a shortened one is
 * left to solve. Each test imports versions of one book into a fresh store, one after the other,
 * and then asks `find` which problems the blocks stand for.
 */
import { expect, test } from 'vitest';
import { atOnce } from '../../src/foundation/util/slices.ts';
import { describeTactic } from '../problems/tactic-answers.ts';
import { Tactics } from '../problems/tactics.ts';
import { Store } from '../storage/store.ts';
import { type BookBlock, readGames } from './book-blocks.ts';
import { BookProblems } from './book-problems.ts';

const ROOK = '6k1/5ppp/8/8/8/8/8/R6K w - - 0 1';
const QUEEN = '6k1/5ppp/8/8/8/8/8/Q6K w - - 0 1';

/** A problem in a book. `uuid` is its id there. */
function block(uuid: string, moves: string, fen = ROOK): BookBlock {
  const pgn = `[SetUp "1"]\n[FEN "${fen}"]\n\n${moves} *`;
  const [game] = atOnce(readGames([pgn]));
  return { kind: 'chess_problem', title: '', attributes: { 'data-uuid': uuid }, pgn, game };
}

// The versions of a row are imported after block a with 1. Ra8#, which gets number 1. The same id
// and position keep the number even with other moves, and so does the same content under another
// id. The same id with another position gets a new number, and so does another id with other
// moves.
test.each<[name: string, numbers: number[], ...versions: BookBlock[][]]>([
  ['whose solution is corrected', [1], [block('a', '1. Ra7')]],
  ['that has no solution for a moment', [1], [block('a', '')], [block('a', '1. Ra7')]],
  ['that is cut and put elsewhere', [1], [], [block('a', '1. Ra8#')]],
  ['with another move number', [1], [block('a', '30. Ra8#', ROOK.replace('0 1', '7 30'))]],
  ['that a file brings again', [1], [block('b', '1. Ra8#')]],
  ['beside a changed copy', [2, 1], [block('b', '1. Ra7'), block('a', '1. Ra8#')]],
  ['in whose place another position comes', [2], [block('a', '1. Qa8#', QUEEN)]],
  ['in whose place a new one with the same position comes', [2], [block('b', '1. Ra7')]],
])('a problem %s is the same one only where readers would say so', (_, numbers, ...versions) => {
  const store = new Store();
  const problems = new BookProblems(store, new Tactics(store, []));
  const book = { id: 1, settings: {} };
  for (const blocks of [[block('a', '1. Ra8#')], ...versions]) problems.importFrom(book, blocks);
  const now = problems.find(book, versions.at(-1) ?? []);
  expect(now.map(({ problemId }) => problemId)).toEqual(numbers);
  // The number may be an old one, but the text must be that of the last version.
  for (const { problem, block } of now) expect(problem.book?.pgn).toBe(block.pgn);
});

test('a problem that its author has cut is trained only as far as that', () => {
  const store = new Store();
  const problems = new BookProblems(store, new Tactics(store, []));
  const book = { id: 1, settings: {} };
  const whole = block('a', '1. Ra7 h6 2. Ra8+ Kh7');
  // The line has four half-moves, so a cut at 9 leaves it whole and a cut at 1 keeps just a1a7.
  const solutions = [9, 1].map((ply) => {
    const cut = { ...whole, attributes: { ...whole.attributes, 'data-truncateply': ply } };
    problems.importFrom(book, [cut]);
    const problem = problems.find(book, [cut])[0]?.problem;
    return problem && [problem.moves, describeTactic(problem).truncate_ply];
  });
  expect(solutions).toEqual([
    ['a1a7 h7h6 a7a8 g8h7', 9],
    ['a1a7', 1],
  ]);
});

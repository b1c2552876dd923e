/*
 * Reads a short annotated game and checks which move and verdict the solution gives at each place,
 * including a move without a verdict.
 */
import { expect, test } from 'vitest';
import { Move } from '../../chess/move.ts';
import { readVerdict, Solution } from './solution.ts';

const PGN =
  'e2e4 ( { EVAL:31 DEPTH:12 } e2e4 e7e5 g1f3 ) ( { EVAL:28 DEPTH:12 ALT } d2d4 d7d5 ) ( { EVAL:-95 DEPTH:12 } g2g4 ) ' +
  'e7e5 g1f3 ( { EVAL:35 DEPTH:12 } b1c3 ) ( { EVAL:mate_-3 DEPTH:24 } g1f3 ) *';

const solution = () => Solution.read(PGN);
const texts = ({ move, verdict }: ReturnType<Solution['best']>) => [move.toLALG(), verdict.score, verdict.isMate];

test('judges the moves that can be played instead of the next one', () => {
  const game = solution();
  // Three half-moves make 1.5 full moves, which are rounded up to 2.
  expect(game.length).toBe(2);
  expect(texts(game.best())).toEqual(['e2e4', 31, false]);
  expect(texts(game.judge(Move.createFromLalg('d2d4')))).toEqual(['d2d4', 28, false]);
  // Two steps pass e4 and Black's reply, which has no variations to judge.
  game.advance();
  game.advance();
  expect(texts(game.best())).toEqual(['b1c3', 35, false]);
  expect(texts(game.judge(game.next))).toEqual(['g1f3', -3, true]);
  // No variation starts with a3, so the default verdict is returned. The SAN works because the
  // copied move is given the current position.
  const unknown = game.judge(Move.createFromLalg('a2a3'));
  expect(unknown.verdict).toEqual({ isMate: false, score: 0, depth: 10, markedAsAlt: false });
  expect(unknown.move.toSAN()).toBe('a3');
  game.advance();
  expect(game.next.atEnd).toBe(true);
  game.toStart();
  expect(game.next.toSAN()).toBe('e4');
});

test('reads a verdict', () => {
  expect(readVerdict(' EVAL:mate_-3 DEPTH:24 ALT ')).toEqual({ isMate: true, score: -3, depth: 24, markedAsAlt: true });
});

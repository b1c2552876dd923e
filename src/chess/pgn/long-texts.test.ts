/*
 * Feeds the parser very long or deeply nested texts and checks that the whole chain of work on
 * them stays linear and doesn't exhaust the stack. Each row is a name and a text, and one test
 * body takes all rows through the same steps: parse, clone, search, promote, write, strip, convert
 * to OVML. One budget of processor time covers these steps together.
 */
import { expect, test } from 'vitest';
import { Move } from '../move.ts';
import { EVERYTHING } from '../test-games.ts';
import { PgnParser } from './pgn-parser.ts';

const MANY = 50_000;
/**
 * Long pieces are repeated less often: five moves a level at `MANY / 5` levels are 50,000 moves
 * again.
 */
const many = (piece: string, times = MANY) => piece.repeat(times);

// Measured in the processor's time, which other programs on the machine don't add to. Each text needs about a second;
// work that grows with the square of the length needs minutes.
const CPU_SECONDS = 15;

test.each([
  ['lines inside first moves', `1. e4 ${many('(1. d4 ')}${many(')')}`],
  ['lines inside later moves', `1. Nf3 ${many('(Nf3 Nf6 Ng1 Ng8 Nc3 ', MANY / 5)}${many(')', MANY / 5)}`],
  ['a line with a variation at each move', `1. ${many('Nf3 (e4 e5) Nf6 {[%eval 1]} Ng1 Ng8 ', MANY / 5)}`],
  ['variations of the start', `${many('{a} (1. e4) ')} 1. d4`],
  ['variations that never close', `1. e4 ${many('((((')}`],
  ['comments that never close', `1. e4 ${many('{', 2_000_000)}`],
  ['commands that never close', `1. e4 {${many('[%eval [%cal [%[%')}} {${many('[%eval [%clk ')}]}`],
  ['comments on one move', `1. e4 ${many('{a}{b}{c}{d}')} e5 ${many('{[%clk 1] a} ()')}`],
  ['arrows', `1. e4 {[%cal ${many('Ga1a2,', 200_000)}]}`],
  ['glyphs', `1. ${many('< ')} e4${many('!?')} ${many('$1')}`],
  ['printed dots', `1. e4 ${many('…')} ${many('1…')} e5`],
  ['a record of lines inside lines', `OVML:{"ml":{"v":[${many('{"m":"4143","v":[[')}${many(']]}')}]}}`],
])('%s: read, copied, searched and written in linear time, and the stack holds', (_name, text) => {
  const start = process.cpuUsage();
  const { errorString, pgnGames } = new PgnParser().parsePGN(text);
  expect(errorString).toBeUndefined();
  for (const game of pgnGames) {
    const list = game.moveList.clone();
    list.resetIds();
    list.findFen({ fen: '' });
    // Where the first move has no variation, the move itself is passed, so that the call still
    // runs.
    list.promoteVariation(list.getFirstMove().variations?.[0] ?? list.getFirstMove());
    list.toPGN(EVERYTHING);
    Move.stripPGNFormatComments(list.getFirstMove().getAllComments().join());
  }
  expect(PgnParser.pgnToOVString(text)).not.toBe('');
  // `cpuUsage(start)` gives the microseconds used since `start`, hence the division by 1e6.
  expect(process.cpuUsage(start).user / 1e6).toBeLessThan(CPU_SECONDS);
});

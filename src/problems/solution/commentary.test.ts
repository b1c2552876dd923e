/*
 * Checks which of the author's words explain a first move other than the solution's. Each case
 * puts one variation into the author's game, beside an analysis game that has 1... c5 as its
 * variation, and reads both into one solution.
 */
import { expect, test } from 'vitest';
import { MoveListRenderer } from '../../board/notation/move-list-renderer.ts';
import { Commentary } from './commentary.ts';
import { readSolution, type Solution } from './read-solution.ts';

/**
 * The variation replaces 1... e5, so it must begin with a move by Black.
 */
const game = (alternative: string) => `1. e4 e5 ( ${alternative} ) *`;

test.each<[why: string, authors: string, explanation: RegExp]>([
  ['its line', '1... c5! { Sharp. } 2. Nf3', /1\.\.\.c5!Sharp\.2\.Nf3/],
  ['its comment', '1... c5 $206 { Sharp. } 2. Nf3', /^Sharp\.$/],
  ['the comment before it', '{ Bold. } 1... c5 $206', /^Bold\.$/],
  ['both, with the move between', '{ After } 1... c5 $206 { it gets sharp. }', /^After1\.\.\.c5itgetssharp\.$/],
  ['nothing without a comment', '1... c5 $206', /^$/],
  ['nothing when its comments are private', '1... c5! $207 { Sharp. }', /^$/],
  ['nothing when only the engine knows it', '1... e6 { Solid. }', /^$/],
])("the author's reason for another try is %s", (_, authors, explanation) => {
  const record = { pgn: game(authors), pgn_analysis: game('{ EVAL:20 } 1... c5'), prevmove: true };
  const solution = readSolution(record) as Solution;
  const markup = new Commentary(solution, new MoveListRenderer()).explanation(solution.first.variations?.[0]);
  // Tags and all whitespace go before matching, so the patterns contain no spaces, and a missing
  // explanation counts as empty.
  expect(String(markup ?? '').replace(/<[^>]*>|\s/g, '')).toMatch(explanation);
});

/*
 * Checks how PGN text is read into games, how those are grouped into new repertoires, and which
 * start position they share. The cases build their text with two small helpers. `readGames` is a
 * generator that pauses, so `atOnce` runs it to its end before the result goes on to `groupGames`
 * or `commonStart`.
 */
import { expect, test } from 'vitest';
import { BLACK, WHITE } from '../../chess/piece.ts';
import { atOnce } from '../../foundation/util/slices.ts';
import { commonStart, groupGames, readGames, UnreadableGames } from './game-reader.ts';

const game = (tags: string, moves = '1. e4 e5') => `${tags}\n\n${moves} *\n\n`;
/**
 * Both players are named, so `repertoireOf` finds no repertoire in such a game and it falls to the
 * user's own name and colour.
 */
const played = (number: number) => game(`[White "Anna"]\n[Black "Bert"]\n[Round "${number}"]`);

// Each expected text is name, colour and number of games. In the case of Eva, Black comes first
// and keeps the plain name, so her White group becomes "Eva (White)". The game of "Mine" has the
// same colour and name as the user's choice and joins `played(1)`, which makes two.
test.each([
  ['games that were played', played(1) + played(2), ['Mine w 2']],
  ['games without names', game('[Event "Chapter 1"]') + game('[Event "Chapter 2"]\n[White "?"]'), ['Mine w 2']],
  ['a single game', game('[White "Main"]'), ['Mine w 1']],
  [
    'repertoires, each named in place of a player',
    game('[White "Main"]') + game('[Black "Dutch"]'),
    ['Main w 1', 'Dutch b 1'],
  ],
  ['such that belong together', game('[DeririRepertoireColour "?"]\n[White "A"]') + game('[White "B"]'), ['Mine w 2']],
  ['a repertoire among other games', played(1) + game('[White "Main"]') + played(2), ['Mine w 2', 'Main w 1']],
  ['games that name the same one', game('[Black "Main"]') + game('[Black "Main"]', '1. d4'), ['Main b 2']],
  [
    'games of one player with both colours, and others',
    game('[Black "Eva"]') + game('[White "Eva"]') + game('[Black "Eva"]') + game('[White "Mine"]') + played(1),
    ['Eva b 2', 'Eva (White) w 1', 'Mine w 2'],
  ],
  ['games of which some have no moves', game('[Event "Contents"]', '') + played(1), ['Mine w 1']],
])('%s are divided into new repertoires', (_, pgn, expected) => {
  const groups = groupGames(atOnce(readGames(pgn)), 'Mine', WHITE);
  expect(groups.map(({ name, colour, games }) => `${name} ${colour === BLACK ? 'b' : 'w'} ${games.length}`)).toEqual(
    expected,
  );
});

// The lines of the error are joined by a space in its message, so one pattern can span both: two
// games were read before the broken one, hence "game 3".
test.each([
  ['', /No games found/],
  [game('[White "Main"]', ''), /have no moves/],
  [`${played(1)}${played(2)}${game('', '1. e4 e5 2. Qh6')}${played(4)}`, /game 3 .*Qh6/],
])('a text that can not be imported is refused whole (%#)', (pgn, reason) => {
  expect(() => atOnce(readGames(pgn))).toThrow(UnreadableGames);
  expect(() => atOnce(readGames(pgn))).toThrow(reason);
});

test('a repertoire begins where most of its games do', () => {
  const ending = '4k3/8/8/8/8/8/4P3/4K3 w - - 0 1';
  const setUp = game(`[SetUp "1"]\n[FEN "${ending}"]`, '1. e4 Ke7');
  expect(commonStart(atOnce(readGames(played(1) + setUp + setUp)))).toBe(ending);
  // The standard position wins by two to one although the other comes first, so order matters only
  // in a tie.
  expect(commonStart(atOnce(readGames(setUp + played(1) + played(2))))).toMatch(/^rnbqkbnr/);
});

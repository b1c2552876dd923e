/*
 * Checks a table of openings in three ways, each by collecting the offending rows and expecting
 * none, so that a failure prints them. Then it checks that `findOpening` gives the expected names
 * to lines with their moves in other orders. The rows are read once, when the module loads, and
 * all tests share them. What depends on a position, rather than on the written moves, goes through
 * `follow`, which plays a line from the start position and throws at a move that it can't read.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { BoardState, INITIAL_FEN } from '../../src/chess/board-state.ts';
import { parseMove } from '../../src/chess/pgn/parse-move.ts';
import { findOpening } from './openings.ts';

/**
 * Nothing skips a first row, so a heading would count as an opening. Without `trimEnd`, a final
 * line break would add an empty row, whose code lies in no range.
 */
const lines = readFileSync(new URL('../data/openings.tsv', import.meta.url), 'utf8')
  .trimEnd()
  .split('\n')
  .map((line) => {
    // The family is the name up to its first colon: "Sicilian Defence:Accelerated Dragon:Maroczy
    // Bind" gives "Sicilian Defence".
    const [eco = '', name = '', moves = ''] = line.split('\t');
    return { eco, name, moves, family: name.replace(/:.*/, '') };
  });

/** What the codes from one to another mean: how their lines begin, and which openings they are. */
const CODES = `
A00-A00  | | .* Opening
A01-A01  | b3 | Nimzo-Larsen Attack
A02-A03  | f4 | Bird Opening
A04-A09  | Nf3 | Reti Opening, King's Indian Attack
A10-A39  | c4 | English Opening
A40-A41  | d4 | .*
A42-A42  | d4 g6 | Modern Defence
A43-A44  | d4 c5 | Old Benoni Defence
A45-A49  | d4 Nf6 | (East )?Indian Defence, .* Attack, .* System
A50-A50  | d4 Nf6 c4 | Indian Defence, Black Knights' Tango
A51-A52  | d4 Nf6 c4 e5 | Budapest Gambit
A53-A55  | d4 Nf6 c4 d6 | Old Indian Defence
A56-A56  | d4 Nf6 c4 c5 | Benoni Defence
A57-A59  | d4 Nf6 c4 c5 d5 b5 | Benko Gambit
A60-A79  | d4 Nf6 c4 c5 d5 e6 | Benoni Defence
A80-A99  | d4 f5 | Dutch Defence
B00-B00  | e4 | .*
B01-B01  | e4 d5 | Scandinavian Defence
B02-B05  | e4 Nf6 | Alekhine Defence
B06-B06  | e4 g6 | Modern Defence
B07-B09  | e4 d6 | Pirc Defence
B10-B19  | e4 c6 | Caro-Kann Defence
B20-B99  | e4 c5 | Sicilian Defence
C00-C19  | e4 e6 | French Defence
C20-C20  | e4 e5 | Open Game, Portuguese Opening
C21-C22  | e4 e5 d4 | Centre Game, Danish Gambit
C23-C24  | e4 e5 Bc4 | Bishop's Opening
C25-C29  | e4 e5 Nc3 | Vienna Game
C30-C32  | e4 e5 f4 | King's Gambit( Declined)?
C33-C39  | e4 e5 f4 exf4 | King's Gambit Accepted
C40-C40  | e4 e5 Nf3 | .*
C41-C41  | e4 e5 Nf3 d6 | Philidor Defence
C42-C43  | e4 e5 Nf3 Nf6 | Petrov Defence
C44-C44  | e4 e5 Nf3 Nc6 | .*
C45-C45  | e4 e5 Nf3 Nc6 d4 exd4 Nxd4 | Scotch Game
C46-C46  | e4 e5 Nf3 Nc6 Nc3 | Three Knights Game
C47-C49  | e4 e5 Nf3 Nc6 Nc3 Nf6 | Four Knights Game
C50-C54  | e4 e5 Nf3 Nc6 Bc4 | Italian Game, Evans Gambit
C55-C59  | e4 e5 Nf3 Nc6 Bc4 Nf6 | Two Knights Defence
C60-C99  | e4 e5 Nf3 Nc6 Bb5 | Ruy Lopez
D00-D05  | d4 d5 | .*
D06-D09  | d4 d5 c4 | Queen's Gambit
D10-D19  | d4 d5 c4 c6 | Slav Defence
D20-D29  | d4 d5 c4 dxc4 | Queen's Gambit Accepted
D30-D31  | d4 d5 c4 e6 | Queen's Gambit Declined, Semi-Slav Defence
D32-D34  | d4 d5 c4 e6 Nc3 c5 | Tarrasch Defence
D35-D42  | d4 d5 c4 e6 Nc3 Nf6 | Queen's Gambit Declined
D43-D49  | d4 d5 c4 c6 Nf3 Nf6 Nc3 e6 | Semi-Slav Defence
D50-D69  | d4 d5 c4 e6 Nc3 Nf6 Bg5 | Queen's Gambit Declined
D70-D79  | d4 Nf6 c4 g6 | Neo-Grunfeld Defence
D80-D99  | d4 Nf6 c4 g6 Nc3 d5 | Grunfeld Defence
E00-E00  | d4 Nf6 c4 e6 | Indian Defence, Catalan Opening
E01-E09  | d4 Nf6 c4 e6 g3 d5 | Catalan Opening
E10-E10  | d4 Nf6 c4 e6 Nf3 | Indian Defence, Blumenfeld Countergambit
E11-E11  | d4 Nf6 c4 e6 Nf3 Bb4\\+ | Bogo-Indian Defence
E12-E19  | d4 Nf6 c4 e6 Nf3 b6 | Queen's Indian Defence
E20-E59  | d4 Nf6 c4 e6 Nc3 Bb4 | Nimzo-Indian Defence
E60-E99  | d4 Nf6 c4 g6 | King's Indian Defence`
  .trim()
  .split('\n')
  .map((line) => {
    // A bar separates the columns, so the alternatives in the last one are written with commas.
    // The row of A00 leaves its moves empty, which lets its lines begin in any way.
    const [codes = '', moves, families = ''] = line.split('|').map((part) => part.trim());
    const [first = '', last = ''] = codes.split('-');
    // The cells are patterns themselves, hence the escaped plus of a check. The brackets tie the
    // moves in front and the end of the text to every alternative, not just to the first and the
    // last.
    return { first, last, line: new RegExp(`^${moves}.*\t(${families.replaceAll(', ', '|')})$`) };
  });

test('a code stands for one opening, whose lines all begin in the same way', () => {
  const wrong = lines.filter(({ eco, moves, family }) => {
    // Codes are a letter and two digits, so comparing them as text puts them in order: B95 lies
    // between B20 and B99.
    const range = CODES.find(({ first, last }) => first <= eco && eco <= last);
    // A code outside all ranges is wrong too, because the skipped test gives undefined.
    return !range?.line.test(`${moves}\t${family}`);
  });
  expect(wrong).toEqual([]);
});

/** These end where one of their lines gets a name of its own: a Najdorf is a Sicilian, but a Sicilian no King's Pawn Game. */
const WIDE = [
  ...["King's Pawn Game", 'Open Game', "King's Knight Opening", 'Three Knights Game', 'Italian Game', 'Centre Game'],
  ...["Queen's Pawn Game", "Queen's Gambit", "Queen's Gambit Declined", 'Slav Defence', 'Horwitz Defence'],
  ...[
    'Indian Defence',
    'East Indian Defence',
    "King's Indian Defence",
    'Benoni Defence',
    "King's Gambit",
    'Reti Opening',
  ],
];

test('a line belongs to the opening that it goes on from', () => {
  const byMoves = new Map(lines.map((line) => [line.moves, line.family]));
  const strays = lines.filter(({ moves, family }) => {
    // Cuts off one move at a time until the rest is a row of its own, so only the nearest named
    // line counts: "e4 c5 Nf3" tries "e4 c5" before "e4". The first cut comes before the first
    // look, otherwise each line would find itself.
    let before = moves;
    do before = before.replace(/ ?\S+$/, '');
    while (before && !byMoves.has(before));
    const parent = byMoves.get(before);
    return parent && parent !== family && !WIDE.includes(parent);
  });
  expect(strays).toEqual([]);
});

/**
 * Gives the second and later occurrences: a value that is there three times is listed twice.
 */
const twice = (values: readonly string[]) => values.filter((value, i) => values.indexOf(value) !== i);

test('a name stands for one position, and a position has one name', () => {
  expect(twice(lines.map(({ name }) => name))).toEqual([]);
  // Compares positions, so two orders of moves that meet count as a repetition. `growTree` keeps
  // one opening for a position, and the later of two would replace the earlier.
  expect(twice(lines.map(({ moves }) => follow(moves).key))).toEqual([]);
});

// The whole name must match, not just the family. For example, "d4 e6 e4 d5" reaches the position
// of "e4 e6 d4 d5".
test.each([
  ['c4 e6 d4 d5 Nc3 Nf6', "Queen's Gambit Declined:Normal Defence"],
  ['d4 Nf6 c4 e6 Nf3 d5 Nc3', "Queen's Gambit Declined:Three Knights Variation"],
  ['Nf3 d5 d4 Nf6 c4 c6', 'Slav Defence:Modern Line'],
  ['d4 e6 c4 Nf6 Nc3 Bb4', 'Nimzo-Indian Defence'],
  ['Nf3 Nf6 c4 g6 Nc3 Bg7 e4 d6 d4 O-O', "King's Indian Defence:Classical Variation"],
  ['d4 Nf6 Nf3 g6 c4 Bg7 Nc3 d5', 'Grunfeld Defence:Three Knights Variation'],
  ['d4 f5 Nf3 Nf6 g3 g6 Bg2 Bg7 O-O O-O c4', 'Dutch Defence:Leningrad Variation'],
  ['d4 e6 e4 d5', 'French Defence:Normal Variation'],
  ['e4 g6 d4 d6 Nc3 Nf6 f4', 'Pirc Defence:Austrian Attack'],
  ['e4 c5 Nc3 Nc6 Nf3 Nf6 d4 cxd4 Nxd4 e5', 'Sicilian Defence:Sveshnikov Variation'],
  ['c4 c5 Nf3 g6 d4 cxd4 Nxd4 Nc6 e4', 'Sicilian Defence:Accelerated Dragon:Maroczy Bind'],
  ['e4 e5 Bc4 Nc6 Nf3 Bc5', 'Italian Game:Giuoco Piano'],
  ['e4 e5 Nc3 Nc6 Nf3 Nf6', 'Four Knights Game'],
  ['e4 e5 Nf3 Nc6 Bb5 a6 Ba4 Nf6 O-O Be7 Re1 b5 Bb3 O-O c3 d6 h3 Bb7', 'Ruy Lopez:Closed Variation:Zaitsev Variation'],
])('%s is a %s, as in the usual order', (moves, name) => {
  expect(findOpening(follow(moves).lalgs)?.name).toBe(name);
});

/**
 * A short move such as Nf3 only has a meaning in a position. So each one is parsed in the state
 * that the moves before it have left, and must be played before the next is read.
 */
function follow(moves: string): { lalgs: string[]; key: string } {
  const state = new BoardState(INITIAL_FEN);
  const lalgs = moves.split(' ').map((san) => {
    const { move, error } = parseMove(san, state);
    // Going on would give the key of another position. This way, the test for repeated positions
    // also fails on a row with an unreadable move.
    if (!move) throw new Error(`${moves}: ${error}`);
    state.playMove(move);
    return move.toLALG();
  });
  return { lalgs, key: state.toPositionKey() };
}

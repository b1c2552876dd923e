/*
 * Checks the PGN parser mostly through tables: texts with the moves they give, texts that are
 * refused, and single moves in a given position. Expected games are compared as text written by
 * `plainPgn`, so a row shows where comments, variations and NAGs end up. The later tests cover
 * what lies between games (tags, results, move numbers) and reading in slices, for which the same
 * generated file is read whole, token by token and with pauses, and must give the same games.
 */
import { expect, test } from 'vitest';
import { BoardState } from '../board-state.ts';
import { EVERYTHING, plainPgn, randomGame, readGame, readMoves, seeded } from '../test-games.ts';
import type { PgnGame } from './pgn-game.ts';
import { PgnParser, type PgnParserOptions } from './pgn-parser.ts';
import { PgnReader } from './pgn-reader.ts';

/**
 * The pawn on e7 can advance to e8 or capture on d8, and White can still castle short.
 */
const PROMOTING = '3r2k1/4P3/8/8/8/8/8/4K2R w K - 0 1';
/**
 * The queens on e4, h4 and h1 all reach e1. The one on h4 shares its row with the first and its
 * column with the last, so only `Qh4e1` names it, while `Q1e1` is enough for h1.
 */
const THREE_QUEENS = '1k6/8/8/8/4Q2Q/8/8/K6Q w - - 0 1';
/**
 * The knights on b8 and f6 both reach d7, so `Nd7` is ambiguous and `Nbd7` isn't.
 */
const TWO_KNIGHTS = '1n2k3/8/5n2/8/8/8/8/4K3 b - - 0 1';
const LALG = { parseLalg: true };

// Each row is a text, its moves as `plainPgn` writes them, and perhaps options. A comment after a
// variation goes to the move before the variations if another one opens next, as `{x}` does, but
// to the following move if there is one, as `{y}` does. NAGs come out in rising order: `Bb5+− □`
// gives `$7 $18`. In a comment, `%@%` stands for a closing brace, which would otherwise end it.
test.each<[string, string, PgnParserOptions?]>([
  ['1. e4 e5 2. Nf3 {good} Nc6 *', '1.e4 e5 2.Nf3 { good } 2...Nc6'],
  ['1. e4 (1. d4 d5) {x} (1. c4) {y} 1... e5', '1.e4 { x } ( 1.d4 d5 ) ( 1.c4 ) { y } 1...e5'],
  ['1. e4 e5 ({or} 1... c5 (1... e6) {z}) {end}', '1.e4 e5 ( { or } 1...c5 { z } ( 1...e6 ) ) { end }'],
  ['{intro} (1. d4) (1. c4) $1 1. e4', '( 1.d4 ) ( 1.c4 ) { intro } 1.e4'],
  ['{intro} (1. d4) *', '{ intro } ( 1.d4 )'],
  ['1. e4 () e5 2. Nf3', '1.e4 e5 2.Nf3'],
  ['1. e4 e5 ((1... c5) 1... e6) 2. d4', '1.e4 e5 ( 1...c5 ) ( 1...e6 ) 2.d4'],
  ['1. e4 1. ... e5 2.Nf3 -- 3. Z0', '1.e4 e5 2.Nf3 -- 3.--'],
  ['1.\u00a0e4\u00a0e5 2\u00a0Nf3', '1.e4 e5 2.Nf3'],
  ['1.\u2009e4\u200b e5;good\r%skip (\r2.\u202fNf3 *', '1.e4 e5 { good } 2.Nf3'],
  ['1. Nf3 e7–e5 2. g3 e4 3. Bg2 a6 4. O–O!', '1.Nf3 e5 2.g3 e4 3.Bg2 a6 4.O-O $1'],
  [
    '[White “Anna”]\n[Result “1–0”]\n1. E4 d5 2. e×d5 Nf6 3. Nf3 g6 4. Bb5+ c6 5. O—O',
    '1.e4 d5 2.exd5 Nf6 3.Nf3 g6 4.Bb5+ c6 5.O-O',
  ],
  ['E4 e5, 2. nf3 nc6. 3. bc4 d6 4. o-o', '1.e4 e5 2.Nf3 Nc6 3.Bc4 d6 4.O-O'],
  [
    '1. E4 d5 2. Exd5 nf6 3. bc4 c6 4. bb3 bg4 5. nf3 bxf3, 6. O-o',
    '1.e4 d5 2.exd5 Nf6 3.Bc4 c6 4.Bb3 Bg4 5.Nf3 Bxf3 6.O-O',
  ],
  ['1e4 e5 2Nf3;good\nNc6 10d4*', '1.e4 e5 2.Nf3 { good } 2...Nc6 3.d4'],
  ['1. e4 2. d4 d5 3. c4', '1.e4 1.d4 2...d5 2.c4'],
  [
    '1. e4!? e5?? 2. Qh5+- Nc6=∞ 3. Bc4!± ⌓ Nf6$4$0 4. Qxf7#N',
    '1.e4 $5 e5 $4 2.Qh5 $18 Nc6 $44 3.Bc4 $1 $16 Nf6 $4 $142 4.Qxf7# $146',
  ],
  ['! 1. e4 ! {c} ± e5 (1... c5 =) N 2. Nf3 +- *', '1.e4 $1 $16 { c } 1...e5 $146 ( 1...c5 $10 ) 2.Nf3 $18'],
  ['1. e4 += e5 =/+ 2. Nf3+/- Nc6 -/+ 3. Bb5+− □ *', '1.e4 $14 e5 $15 2.Nf3 $16 Nc6 $17 3.Bb5 $7 $18'],
  ['1. e4 a6 2. e5 d5 3. exd6 e.p. e6 4. Bb5+N', '1.e4 a6 2.e5 d5 3.exd6 e6 4.Bb5+ $146'],
  ['1. ♘f3 d5 2. ♙g3 (D) ♞︎f6 3. ♗g2 TN e6 4. 0-0 (D)', '1.Nf3 d5 2.g3 Nf6 3.Bg2 $146 e6 4.O-O'],
  [
    '1. e4 a6 2. e5 d5 3. exd6e.p.! Nc6 4. dxc7 ep b5 5. cxd8(N)+ b4',
    '1.e4 a6 2.e5 d5 3.exd6 $1 Nc6 4.dxc7 b5 5.cxd8=N b4',
  ],
  ['[Event "The "Big" Open"]\n[ Site "a \\"b\\" c"] 1. e4 1… ⯹ e5 2. Nf3 (#) @@@@ 3. d4', '1.e4 e5 2.Nf3 -- 3.d4'],
  ['[Event "a" ] 1. e4 ({Or} {}) 1... e5 ({a}) 2. Nf3', '1.e4 { Or } 1...e5 { a } 2.Nf3', { isForgiving: true }],
  ['; first\r\n1. e4 ; a } b\r\n%skip (\ne5 {a\n% b} }{ 2. d4', '{ first } 1.e4 { a %@% b } 1...e5 { a % b } 2.d4'],
  ['1. e4 1-0 {a} ; b\n{c}\n%skip', '1.e4 { a } { b } { c }'],
  ['1. e4 e5 (1... c5 2. Nf3 1-0 {Ada}) 2. d4', '1.e4 e5 ( 1...c5 2.Nf3 { Ada } ) 2.d4'],
  ['1. e4 (1. d4 * 1. e5', '1.e4 ( 1.d4 )', { maxGames: 1 }],
  [
    '1. e4 {[%eval 35]} e5 {[%eval 35]} (1... c5 {[%eval 9]})',
    '1.e4 {[%eval 35]} e5 {[%eval 35]} ( 1...c5 {[%eval 9]} )',
  ],
  ['1. 0-0 Kg7 2. e8=N+', '1.O-O Kg7 2.e8=N+', { startFen: PROMOTING }],
  ['e2e4 e7e5 g1f3', '1.e4 e5 2.Nf3', { ...LALG, findHeader: false }],
  ['g1f3 c7c5 e2e4 c5c4 f1c4 a7a6 e1g1', '1.Nf3 c5 2.e4 c4 3.Bxc4 a6 4.O-O'],
  ['e2e5 a7a2', '1.e5 a2', { ...LALG, dontValidateLalg: true }],
  ['1. e4 {a---b}', '1.e4 { a } { b }', { hyphensNewline: true }],
  ['1. e4 Ke2! {c} e5', '1.e4 { c } 1...e5', { ignoreIllegalMoves: true }],
])('%j is read as %j', (text, expected, options) => {
  const { pgnGames, errorString } = new PgnParser(options).parsePGN(text);
  // A list is expected, so an error text can't match, and the failure then shows that text.
  // Exactly one game must come out.
  expect(errorString ?? pgnGames.map(({ moveList }) => plainPgn(moveList))).toEqual([expected]);
});

// The second column is only a part of the message. In the row with `{{PGN%@%}`, the comment reads
// `{PGN}` and must stay so: a value that looks like a placeholder isn't filled in again.
test.each<[string, string, PgnParserOptions?]>([
  ['[Event]', 'could not find tag name'],
  ['[Event x]', 'could not find tag " at start of tag value upto:[Event x]'],
  ['[Event "x\\"]', 'could not find tag " at end of tag value'],
  ['[Event "x" ][Site "y"]', 'could not find closing ]'],
  ['[Event "x"\n[Site "y"]', 'could not find closing ]'],
  ['[Event "x]\n[Site "y"]', 'could not find closing ]'],
  ['[FEN "8/8"] *', 'Invalid start position:8/8'],
  ['{ 1. e4', 'PgnViewer: Error parsing PGN. Found unclosed {'],
  ['1. e4 * {', 'PgnViewer: Error: Unclosed {'],
  ['1. e4 * 1. d4 <img>! e5', 'PgnViewer: Error parsing:<img>!, Error processing to Square:g> on move:<img> upto: e5'],
  ['[Variant "Crazyhouse"] 1. e4 e5 2. N@f3', 'The app only knows standard chess, not Crazyhouse.'],
  ['[Variant "From Position"] 1. e5', 'Error parsing:e5'],
  ['Sf3 d5', 'Error parsing:Sf3, no candidate pieces'],
  ['1. e4 )', 'Found variation close, but no last move, variation level:0, upto:) pgn:1. e4 )'],
  ['1. e4 ({x})', 'Found variation close with comments to attach, but no last move'],
  [
    '1. e4 (1. d4) {{PGN%@%} (1. c4)',
    'then open variations that is not attached to a move , comment(s): {PGN}, var',
    { errorOnFloatingComments: true },
  ],
  ['1. e4 (1. d4 (1. c4) {x})', 'between double close of variations', { errorOnFloatingComments: true }],
])('%j is refused: %s', (text, error, options) => {
  // An error leaves no games at all, even if some were finished before it, as in `1. e4 * {`.
  expect(new PgnParser(options).parsePGN(text)).toEqual({
    parsedOk: false,
    errorString: expect.stringContaining(error),
    pgnGames: [],
  });
});

// The third column is the move in long algebraic form or the error. A promotion without a piece
// gives a queen, and a piece named before the last row is ignored, as in `e4=Q`.
// `dontValidateLalg` skips the rules of movement, but a man must still stand on the first square:
// `e4e5` fails at the start.
test.each<[string, string, string, PgnParserOptions?]>([
  [BoardState.INITIAL_FEN, 'e2-e4', 'e2e4'],
  [BoardState.INITIAL_FEN, 'Ng1-f3++', 'g1f3'],
  [BoardState.INITIAL_FEN, 'n1gf3Q', 'g1f3'],
  [BoardState.INITIAL_FEN, 'e4=Q', 'e2e4'],
  [BoardState.INITIAL_FEN, 'Pf3', 'f2f3'],
  [BoardState.INITIAL_FEN, 'Sf3', 'no candidate pieces for:Sf3 with position:FEN'],
  [BoardState.INITIAL_FEN, '♘f3', 'no candidate pieces for:♘f3 with position:FEN'],
  [BoardState.INITIAL_FEN, 'g1f3', 'g1f3'],
  [BoardState.INITIAL_FEN, 'g1g3', 'no candidate pieces for:g1g3 with position:FEN'],
  [BoardState.INITIAL_FEN, 'e2e5', 'no candidate pieces for:e2e5 with position:FEN', LALG],
  [
    BoardState.INITIAL_FEN,
    'e4e5',
    'no candidate pieces for:e4e5 with position:FEN',
    { ...LALG, dontValidateLalg: true },
  ],
  [BoardState.INITIAL_FEN, 'O-O+', 'Illegal castling move for:O-O with position:FEN'],
  [BoardState.INITIAL_FEN, 'Nf9', 'Error processing to Square:f9 on move:Nf9'],
  [BoardState.INITIAL_FEN, 'Nggg1xf3', 'Error: unhandled fromChars:Nggg1'],
  [PROMOTING, 'exd8N', 'e7d8n'],
  [PROMOTING, 'e8=b', 'e7e8b'],
  [PROMOTING, 'e8', 'e7e8q'],
  [PROMOTING, 'e8=K', 'no candidate pieces for:e8 with position:FEN'],
  [PROMOTING, 'e7e8r', 'e7e8r', LALG],
  [PROMOTING, 'e1g1', 'e1g1', LALG],
  [PROMOTING, 'Ke1-g1', 'e1g1'],
  [PROMOTING, 'Kh1', 'no candidate pieces for:Kh1 with position:FEN'],
  [PROMOTING, 'Kfg1', 'no candidate pieces for:Kfg1 with position:FEN'],
  [THREE_QUEENS, 'Qh4e1', 'h4e1'],
  [THREE_QUEENS, 'Q1e1', 'h1e1'],
  [TWO_KNIGHTS, 'Nbd7', 'b8d7'],
  [TWO_KNIGHTS, 'Nd7', 'Ambiguous:Nd7 with fromChars:N disambigRow:-1 disambigCol:-1, with position:FEN'],
])('in %s the move %s gives %s', (fen, text, expected, options) => {
  const { move, error } = PgnParser.parseMove(text, new BoardState(fen), options);
  // The position is cut down to `FEN` in errors, so that rows needn't repeat it.
  expect(move?.toLALG() ?? error?.replace(fen, 'FEN')).toBe(expected);
});

// The text holds five games. `{file}` comes before any tag, so the tags after it still belong to
// the first game. `{none}` follows a tag, so `[C ""]` opens the next game. The number 17 is
// carried over to the games after it, which have no number of their own.
test('games are told apart, each with its tags, result and first move number', () => {
  const text = `\ufeff{file} [A "1"][B "x"][A "2"] 1. e4 e5 * 1. d4 {x} d5 0-1
    [Result "1-0"] [FEN "${TWO_KNIGHTS}"] 17... Ke7\r\n\ufeff[Result "0-1"] {none} [C ""] 1/2-1/2`;
  const { pgnGames } = new PgnParser().parsePGN(text);
  // Joining the map gives names and values in turn. A tag given twice keeps its first place and
  // its last value, hence `A,2` at the front.
  expect(
    pgnGames.map((game) => [`${[...game.tags]}`, game.result, game.startMoveNum, plainPgn(game.moveList)]),
  ).toEqual([
    ['A,2,B,x,Result,*', '*', 1, '{ file } 1.e4 e5'],
    ['Result,0-1', '0-1', 1, '1.d4 { x } 1...d5'],
    [`Result,1-0,FEN,${TWO_KNIGHTS}`, '1-0', 17, '1...Ke7'],
    ['Result,0-1', '0-1', 17, '{ none }'],
    ['C,,Result,1/2-1/2', '1/2-1/2', 17, ''],
  ]);
  // Blank text is no error; it just holds no games.
  expect(new PgnParser().parsePGN(' \n')).toEqual({ parsedOk: true, pgnGames: [] });
});

// Text in a set-up position may come from a book in another language, so `Cxd5` isn't taken for
// the pawn on c4. From the usual start, `Exd5` is read as a pawn's capture. `C5` captures nothing
// and remains a pawn move here too.
test('in a position from a book, a capital that captures is a piece in its language, and no pawn', () => {
  const read = (moves: string) =>
    new PgnParser().parsePGN(`[FEN "2b1k3/8/8/3p4/2P5/2N5/8/4K3 w - - 0 1"]\n\n1. ${moves}`);
  expect(read('Cxd5').errorString).toContain('Cxd5');
  expect(read('C5 bf5').pgnGames.map(({ moveList }) => plainPgn(moveList))).toEqual(['1.c5 Bf5']);
});

test.each([
  ['1–0', '1-0'],
  ['0—1', '0-1'],
  ['½-½', '1/2-1/2'],
  ['1/2', '1/2-1/2'],
])('the printed result %s is %s', (printed, result) => {
  // The second game has no result after its moves and takes the one from its tag, where the
  // printed dash must become a hyphen too.
  const { pgnGames } = new PgnParser().parsePGN(`1. e4 e5 ${printed} {Ada}\n\n[Result “0–1”]\n1. d4`);
  expect(pgnGames.map((game) => [game.result, plainPgn(game.moveList)])).toEqual([
    [result, '1.e4 e5 { Ada }'],
    ['0-1', '1.d4'],
  ]);
});

test('options can be changed, and comments trimmed', () => {
  const parser = new PgnParser();
  parser.setOption('trimSpaceOnComments', true);
  expect(parser.parsePGN('1. e4 { a }').pgnGames[0]?.moveList.getFirstMove().postCommentArray).toEqual(['a']);
  expect(readMoves('1. e4 { a }').getFirstMove().postCommentArray).toEqual([' a ']);
});

test('PGN becomes OVML; any other text stays', () => {
  // The OVML is read back and written as PGN, which shows that tags and moves survive. The Result
  // tag was added in reading, as the text had none.
  expect(readGame(PgnParser.pgnToOVString('[A "b"] 1. e4')).toPGN()).toBe('[A "b"]\n[Result "*"]\n\n1.e4 *');
  // A text that can't be read comes back unchanged and without an error.
  for (const text of ['', 'OVML:x', '1. e5']) expect(PgnParser.pgnToOVString(text)).toBe(text);
});

const write = (games: PgnGame[]) => games.map((game) => game.toPGN(EVERYTHING)).join('\n\n');
/**
 * Twenty games from the seeds 0 to 19.
 */
const FILE = write(Array.from({ length: 20 }, (_, seed) => randomGame(seeded(seed))));
/**
 * What one uninterrupted reading makes of the file. The tests below compare with this and not with
 * `FILE`, so they look only at the effect of stopping.
 */
const WHOLE = write(new PgnParser().parsePGN(FILE).pgnGames);

test('reading can stop after any token', () => {
  const reader = new PgnReader(FILE, {});
  // One token a call, so that the reader's state must survive a stop at any place. `read` returns
  // true once nothing is left.
  while (!reader.read(1));
  expect(write(reader.games)).toBe(WHOLE);
});

test('a long text is read in slices; a short one is answered at once', async () => {
  const parser = new PgnParser({ yieldTime: 0 });
  const games = await new Promise<PgnGame[]>((resolve) => {
    const { pgnGames } = parser.parsePGN(FILE, (_error, all) => resolve(all));
    // `parsePGN` has returned before the file is done, so its list is still short; the callback
    // gets all games later. A failed check in here rejects the promise and so fails the test.
    expect(pgnGames.length).toBeLessThan(20);
  });
  expect(write(games)).toBe(WHOLE);
  // The last move is illegal and comes after all good games, so the error arises late and must
  // still reach the promise.
  await expect(parser.parsePGNPromise(`${FILE} 1. e5`)).rejects.toThrow('PgnViewer: Error parsing:e5');

  const answers: unknown[] = [];
  for (const text of ['1. e4', 'OVML:{']) parser.parsePGN(text, (error, read) => answers.push(error ?? read.length));
  // Nothing is awaited before this line, so both callbacks must have run before `parsePGN`
  // returned: one with a single game, one with an error.
  expect(answers).toEqual([1, 'OVML problem']);
});

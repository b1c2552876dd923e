/*
 * Feeds damaged PGN, OVML, FEN and move texts to the chess parsers and counts how many can still
 * be read. Random games supply the valid texts, `broken` damages them, and a reader for each kind
 * checks that there is either a result or an error, then goes on to use the result. Whatever a
 * reader throws passes through `attempt`, which adds the kind, seed and text. A refused text is no
 * failure; it only isn't counted as read.
 */
import { BoardState } from '../../src/chess/board-state.ts';
import { Move } from '../../src/chess/move.ts';
import { allNodes } from '../../src/chess/move-list-search.ts';
import type { PgnGame } from '../../src/chess/pgn/pgn-game.ts';
import { PgnParser, type PgnParserOptions } from '../../src/chess/pgn/pgn-parser.ts';
import { BLACK, KING, WHITE } from '../../src/chess/piece.ts';
import { type Dice, EVERYTHING, oneOf, randomGame, readGame, seeded } from '../../src/chess/test-games.ts';

/** How many texts of each kind were tried, and how many of them could be read. */
export type Tally = Record<'PGN' | 'OVML' | 'FEN' | 'move', { tried: number; read: number }>;

/**
 * Spreading the first string makes each character a piece of its own, among them a NUL, a byte
 * order mark and half of a surrogate pair.
 */
const PIECES = [
  ...'(){}[]"\\$%;.*-=+#!?/:, \n\r\u00000189abhxKNOQqp∆±<♘\u00a0\ufeff\ud800',
  ...['1-0', '1/2-1/2', '...', '--', 'O-O', '0-0-0', 'e.p.', '=Q', '%@%', '---', '9'.repeat(400), '{PGN}', '__proto__'],
  ...['[%eval ', '[%eval mate ', '[%clk ', '[%emt ', '[%timestamp -', '[%cal G', '[%csl #', '[FEN "', '[Date "1'],
];
/**
 * The last value can't even be converted to a string: its `toString` isn't a function, so
 * `String()` throws a TypeError.
 */
const ODD_VALUES: unknown[] = [
  null,
  true,
  -1,
  1e300,
  '',
  '0000',
  '4163q',
  '4060',
  [],
  [[]],
  [null],
  {},
  { toString: 1 },
];
const FLAGS = [
  'parseLalg',
  'dontValidateLalg',
  'trimSpaceOnComments',
  'findHeader',
  'hyphensNewline',
  'errorOnFloatingComments',
  'ignoreIllegalMoves',
] as const;
const TEXTS_PER_GAME = 10;

/** Breaks valid texts of every kind and reads them. Throws an error that names the text if a result isn't proper. */
export function fuzzChessTexts(seed: number, games: number): Tally {
  const dice = seeded(seed);
  const count = () => ({ tried: 0, read: 0 });
  const tally: Tally = { PGN: count(), OVML: count(), FEN: count(), move: count() };
  const attempt = (kind: keyof Tally, text: string, read: (text: string) => boolean) => {
    try {
      tally[kind].tried++;
      if (read(text)) tally[kind].read++;
    } catch (cause) {
      throw new Error(`${kind} from seed ${seed}: ${JSON.stringify(text)}`, { cause });
    }
  };
  for (let round = 0; round < games; round++) {
    const game = randomGame(dice, 1 + dice(30));
    const pgn = game.toPGN({ ...EVERYTHING, outputLalg: dice(5) === 0 });
    const nodes = allNodes(game.moveList.getListStart());
    for (let i = 0; i < TEXTS_PER_GAME; i++) {
      // Each flag is left out half of the time, true in a third of the cases and false in a sixth,
      // so a missing option is tried as well as a false one.
      const options = Object.fromEntries(FLAGS.filter(() => dice(2)).map((flag) => [flag, dice(3) > 0]));
      const node = oneOf(nodes, dice);
      const state = node.getBoardState() as BoardState;
      // The replacer also runs for the root, so the whole game can become something like `null`.
      // About one in 60 values is exchanged.
      const json = JSON.stringify(game.toOV(), (_key, value) =>
        dice(60) ? value : structuredClone(oneOf(ODD_VALUES, dice)),
      );
      attempt('PGN', broken(pgn, dice), (text) => readGames(text, options));
      // Half of these texts stay valid JSON, so that the odd values get past the JSON syntax and
      // reach the code that reads the game.
      attempt('OVML', `OVML:${dice(2) ? json : broken(json, dice)}`, (text) => readGames(text, options));
      attempt('FEN', broken(state.toFen(), dice), (text) => readFen(text, dice));
      attempt('move', broken(dice(2) ? node.toSAN() : node.toLALG(), dice), (text) => readMove(text, state, options));
    }
  }
  return tally;
}

/** Changes a text at up to three places: inserts something, cuts something out, or repeats a part of the text. */
function broken(text: string, dice: Dice): string {
  let result = text;
  for (let changes = 1 + dice(3); changes > 0; changes--) {
    // The `+ 1` lets a change happen at the very end, and keeps the range above zero when the text
    // has become empty.
    const [at, from] = [dice(result.length + 1), dice(result.length + 1)];
    const added = oneOf([oneOf(PIECES, dice), '', result.slice(from, from + dice(30))], dice);
    // With "e2e4", `at` 2, nothing added and 1 cut, "e24" remains. If nothing is added and nothing
    // cut, the text stays as it was, so a "broken" text can still be valid.
    result = result.slice(0, at) + added + result.slice(at + oneOf([0, 0, 1, 2, 20], dice));
  }
  return result;
}

function readGames(text: string, options: PgnParserOptions): boolean {
  const { parsedOk, errorString, pgnGames } = new PgnParser(options).parsePGN(text);
  // Equal values mean success with an error text, or failure without one.
  if (parsedOk === Boolean(errorString)) throw new Error('Neither games nor an error');
  const areMovesChecked = !text.startsWith('OVML:') && !options.dontValidateLalg;
  for (const game of pgnGames) use(game, areMovesChecked);
  return parsedOk;
}

/** Uses a game as the screens do. Then writes it and reads it again, which must give the same moves. */
function use(game: PgnGame, areMovesChecked: boolean): void {
  game.renderMoveListHeader();
  game.toString();
  game.getFilename();
  game.moveList.clone().getGameStages();
  game.moveList.collectPositions({ stripClockEp: true });
  const moves = (other: PgnGame) => `${allNodes(other.moveList.getListStart())}`;
  const texts = [`OVML:${JSON.stringify(game.toOV())}`, game.toPGN(EVERYTHING)];
  // PGN doesn't say which of two kings has moved.
  const start = game.moveList.getListStart().getBoardState();
  // PGN is compared only if moves were validated and neither side starts with more than one king.
  // Otherwise the slice below leaves just the OVML text, which has to bring back the same moves in
  // every case.
  const isTold =
    areMovesChecked && !([WHITE, BLACK] as const).some((colour) => start && start.getPieces(KING, colour).length > 1);
  for (const text of texts.slice(0, isTold ? 2 : 1)) {
    if (moves(readGame(text)) !== moves(game)) throw new Error(`Other moves come back from ${text}`);
  }
}

function readFen(text: string, dice: Dice): boolean {
  const { state, error } = BoardState.parseFen(text);
  if (!state === !error) throw new Error('Neither a position nor an error');
  if (!state) return false;
  state.isIllegal();
  state.isCheckmate();
  BoardState.fenStripMoveClockEP(text);
  // A position without candidate moves gives `undefined` here, hence the check before the move is
  // used.
  const move = oneOf<Move | undefined>(state.getCandidateMoves(), dice);
  // The move is written with the broken text as its position, so its SAN may not fit `state`.
  // `readMove` accepts a refusal, but not a missing answer.
  if (move) readMove(Move.createFromLalg(move.toLALG(), text).toSAN({ strictPGN: true }), state, {});
  return true;
}

function readMove(text: string, state: BoardState, options: PgnParserOptions): boolean {
  const { move, error } = PgnParser.parseMove(text, state, options);
  if (!move === !error) throw new Error('Neither a move nor an error');
  // Legality is only demanded when validation is on, and an empty move is exempt.
  if (move && !move.emptyMove && !options.dontValidateLalg && !state.canMove(move)) throw new Error('An illegal move');
  // The result is dropped: this line only makes sure that writing a move from broken text doesn't
  // throw.
  Move.createFromLalg(text, state.toFen()).toPGN();
  return Boolean(move);
}

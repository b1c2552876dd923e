import { NULL_MOVE_TEXT } from '../notation/lalg.ts';
import type { Position } from '../rules/position.ts';
import { isMove, type ParseMoveOptions, readMove } from './parse-move.ts';
import { RESULTS } from './pgn-game.ts';

/**
 * A move with another sign for its piece, such as "Sf3" or "♘f3". Without the sign it would be a pawn's move. Or two
 * moves with a capital for a pawn's file, as phones' keyboards begin a text: "E4 e5".
 */
export const OTHER_MOVE = /^(?:[\p{L}♔-♟][a-h]?x?[a-h][1-8]|[A-H][1-8] (?:[a-h][1-8]|N[a-h]))/u;

/**
 * Reads a move that isn't written in the way of PGN. Like `readMove`, returns its code or an error code. `isSetUp` tells
 * that the game doesn't begin with the usual position.
 */
export function readPrintedMove(text: string, state: Position, isSetUp: boolean, options: ParseMoveOptions): number {
  const move = asPrinted(text);
  const code = readMove(move, 0, move.length, state, options);
  // In a position from a Spanish book, "Cxd5" is a knight's move.
  if (isMove(code) || (isSetUp && /^[A-H]x/.test(move))) return code;
  const other = inOtherCase(move);
  return readMove(other, 0, other.length, state, options);
}

/**
 * Rewrites a move in the way of PGN. Books, web pages and other programs write "O–O", "e×d5", "♘f3", "exd6e.p.", "a8/Q",
 * "Nf3," and "o-o".
 */
function asPrinted(move: string): string {
  return move
    .replace(/\p{Pd}/gu, '-')
    .replace('×', 'x')
    .replace(/[.,]$/, '')
    .replace(/^o-o(?:-o)?/i, (castling) => castling.toUpperCase())
    .replace(/[♔-♟]\ufe0e?/g, (man) => 'KQRBNP'.charAt((man.charCodeAt(0) - 0x2654) % 6))
    .replace(/(?:=?\(|\/)([QRBN])\)?/, '=$1')
    .replace(/(?<=\d)e\.?p\.?/, '')
    .replace(/^(?:@@@@|null)$/, NULL_MOVE_TEXT);
}

/** Changes the case of a pawn's file or a bishop's letter. On phones, players type "E4", "Exd5" and "bc4". */
function inOtherCase(move: string): string {
  return move.replace(/^(?:[A-H](?=x|[1-8](?![a-hx]))|b(?=x?[a-h][1-8]))/, (letter) =>
    letter === 'b' ? 'B' : letter.toLowerCase(),
  );
}

/** Reads a result as books and web pages print it, with dashes or "½". Undefined for any other text. */
export function readPrintedResult(printed: string): string | undefined {
  const text = printed.replace(/\p{Pd}/gu, '-').replaceAll('½', '1/2');
  return text === '1/2' ? '1/2-1/2' : RESULTS.find((result) => result === text);
}

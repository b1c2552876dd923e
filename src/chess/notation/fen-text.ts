/** Reads and changes FENs as text, without setting up the position. */
import { BLACK, type Colour, WHITE } from '../piece.ts';

const DEFAULT_FIELDS = ['', 'w', '-', '-', '0', '1'];

type FenFields = [placement: string, side: string, rights: string, enpassant: string, clock: string, move: string];

const givenFields = (fen: string) => fen.trim().split(/\s+/);

/** The six fields of a FEN; those that the text lacks have their defaults. */
export function fenFields(fen: string): FenFields {
  const given = givenFields(fen);
  return DEFAULT_FIELDS.map((field, i) => given[i] ?? field) as FenFields;
}

/** White when the second field is "w" or "W", else Black. */
export function toMoveFromFen(fen: string): Colour {
  return givenFields(fen)[1]?.toLowerCase() === 'w' ? WHITE : BLACK;
}

/** The number of the move, as it is written. */
export function moveNumFromFen(fen: string): string {
  return fenFields(fen)[5];
}

/** The men and the side to move. */
export function fenPositionOnly(fen: string): string {
  return givenFields(fen).slice(0, 2).join(' ');
}

/** All but the two clocks. Unlike a position key it keeps an en-passant square on which no pawn can take. */
export function fenStripMoveClock(fen: string): string {
  return givenFields(fen).slice(0, 4).join(' ');
}

/** Whether two FENs differ only in their clocks or, with `positionOnly`, in castling and en passant too. */
export function fenSamePosition(a: string | null | undefined, b: typeof a, positionOnly = false): boolean {
  if (!a || !b) return false;
  const strip = positionOnly ? fenPositionOnly : fenStripMoveClock;
  return strip(a) === strip(b);
}

/** Sets the move number, and the half-move clock to 0 when asked. A field that the text lacks is not added. */
export function resetFENMoveCounter(fen: string, fullMove = '1', resetHalfMove = false): string {
  const fields = givenFields(fen);
  if (fields.length > 5) fields[5] = fullMove;
  if (fields.length > 4 && resetHalfMove) fields[4] = '0';
  return fields.join(' ');
}

/** Whether a text looks like a FEN and not like a PGN: it begins with eight ranks of piece letters and digits. */
export function isStringFEN(text: string | null | undefined): boolean {
  return /^[KQRBNPkqrbnp1-8]*(?:\/[KQRBNPkqrbnp1-8]*){7}(?: |$)/.test(text ?? '');
}

import { ball, type Family, type Figure, KINDS } from '../figure.ts';

const written = (script: string): Figure => ({ parts: [], script });

/** The letters of the notation; the pawn's is small. */
export const letters: Family = {
  king: written('M-8 9V36M9 9L-8 25M-1.6 19.4L10 36'),
  queen: written('M0 8.6A11.6 13.6 0 0 1 0 35.8 11.6 13.6 0 0 1 0 8.6M3 28L12 37'),
  rook: written('M-8 36V9H1A7.4 7.4 0 0 1 1 23.8H-8M1 23.8L9.4 36'),
  bishop: written('M-8 22H1A6.5 6.5 0 0 0 1 9H-8V36H2.4A7 7 0 0 0 2.4 22z'),
  knight: written('M-9.4 36V9L9.4 36V9'),
  pawn: written('M-4.6 36V17H.6A5.6 5.6 0 0 1 .6 28.2H-4.6'),
};

/** Discs that hide the kind of a piece. The pawns can have a radius of their own. */
export function discs(radius: number, pawnRadius = radius): Family {
  const disc = (kind: string): Figure => ({ parts: [ball(0, 22.5, kind === 'pawn' ? pawnRadius : radius)] });
  return Object.fromEntries(KINDS.map((kind) => [kind, disc(kind)])) as Family;
}

/*
 * Pins down how pieces, types and colours turn into letters, names and spoken text, and what
 * unknown input gives.
 */
import { expect, test } from 'vitest';
import { BLACK, COLOUR_UNSET, KNIGHT, Piece, type PieceType, QUEEN, ROOK, WHITE } from './piece.ts';

test('a letter gives the type of a piece, never its colour', () => {
  expect(Piece.createFromChar('Q', BLACK)).toEqual(new Piece(QUEEN, BLACK));
  // Without a colour argument, even a capital gives a lower-case FEN letter: its case doesn't
  // stand for White.
  expect(Piece.createFromChar('R')?.getFenLetter()).toBe('r');
  expect(['x', '1', '', 'PB'].filter((letter) => Piece.createFromChar(letter))).toEqual([]);
});

test('types and colours have letters and names; unknown ones have a question mark', () => {
  // Case counts in names, so "Rook" is unknown and gives -1.
  expect(['rook', 'Rook'].map(Piece.pieceNameToType)).toEqual([ROOK, -1]);
  expect([KNIGHT, 9].map((type) => Piece.pieceTypeToChar(type as PieceType, false, 'nato'))).toEqual([' Knight ', '?']);
  const colours = ['w', 'b', 'W'].map(Piece.letterToColour);
  expect(colours).toEqual([WHITE, BLACK, COLOUR_UNSET]);
  expect(colours.map(Piece.colourToLetter)).toEqual(['w', 'b', '?']);
  expect(colours.map(Piece.colourToText)).toEqual(['White', 'Black', '?']);
});

test('a piece is read out with its square', () => {
  // Column and row count from zero: 6 is the g-file and 0 the first rank.
  const knight = new Piece(KNIGHT, WHITE, 6, 0);
  expect([knight.getAccessibleText('standard'), knight.getAccessibleText()]).toEqual(['Knight g1', 'Knight  gustav 1']);
});

/** Where simulated games begin: as usual, with Black to move, or with pawns that soon promote or take en passant. */
export const STARTS = [
  undefined,
  undefined,
  undefined,
  'rnbqkbnr/pppppppp/8/8/4P3/8/PPPP1PPP/RNBQKBNR b KQkq - 0 1',
  '4k3/PP4P1/8/8/8/8/1p4pp/4K3 w - - 0 1',
  '4k3/PP4P1/8/8/8/8/1p4pp/4K3 b - - 0 40',
  '4k3/1p1p4/8/P1P5/4p1p1/8/5P1P/4K3 w - - 0 1',
];

/** Where simulated games begin: mostly as usual, but also with Black to move, or with pawns that soon promote. */
export const STARTS = [
  undefined,
  undefined,
  undefined,
  'rnbqkbnr/pppppppp/8/8/4P3/8/PPPP1PPP/RNBQKBNR b KQkq - 0 1',
  '4k3/PP4P1/8/8/8/8/1p4pp/4K3 w - - 0 1',
  '4k3/PP4P1/8/8/8/8/1p4pp/4K3 b - - 0 40',
];

import { Chess } from 'chess.js';
import type { GameRecord } from '../../../service/xmpp/games/game.ts';

const ENDS = ['checkmate', 'draw-by-stalemate'];

/** The men and the side to move. */
const placeOf = (fen: string) => fen.split(' ', 2).join(' ');

/**
 * Replays a game with a chess library that the app doesn't use. Returns the faults of its moves, position and end, and the
 * number of moves after which a position had come three times, if there is one.
 */
export function replay({ startPosition, moves, position, outcome }: GameRecord) {
  const chess = new Chess(startPosition);
  const faults: string[] = [];
  let repeatedAt: number | undefined;
  for (const [i, { mv }] of moves.entries()) {
    try {
      chess.move({ from: mv.slice(0, 2), to: mv.slice(2, 4), promotion: mv.slice(4).toLowerCase() });
    } catch {
      return { faults: [`move ${i + 1}, ${mv}, is illegal in ${chess.fen()}`], repeatedAt };
    }
    if (chess.isThreefoldRepetition()) repeatedAt ??= i + 1;
  }
  const reached = placeOf(chess.fen());
  if (reached !== placeOf(position)) faults.push(`the moves lead to ${reached}, not ${placeOf(position)}`);
  const end = chess.isCheckmate() ? ENDS[0] : chess.isStalemate() ? ENDS[1] : undefined;
  if (end !== ENDS.find((reason) => reason === outcome?.reason)) faults.push(`the position is ${end ?? 'no end'}`);
  return { faults, repeatedAt };
}

import { BoardState } from '../../src/chess/board-state.ts';
import { KING, type PieceType, WHITE } from '../../src/chess/piece.ts';
import { play } from '../input/positions.ts';
import type { GameRecord, Side } from '../xmpp/games/game.ts';

type Stage = 'opening' | 'middle_game' | 'endgame';

/** What is known of a move without an engine. */
export interface PlayedMove {
  /** Counts the half-moves of the game from 1. */
  ply: number;
  piece: PieceType;
  stage: Stage;
  seconds: number;
}

/** What one side has done in a game. The half-moves count from 1. */
export interface PlayerMoves {
  /** 0 for none, 1 for the king's side, 2 for the queen's. */
  castling: number;
  castlingPly: number | null;
  /** By type of piece, how many moves it has made, and when it made its first. */
  count: readonly number[];
  first: readonly (number | null)[];
  /** When the side was first ahead by a pawn or a piece for longer than an exchange takes. */
  pawnUp: number | null;
  pieceUp: number | null;
}

/** In pawns. */
const [PAWN_UP, PIECE_UP] = [1, 3];

/** What a replay of a game shows. */
export interface Replay {
  sides: Record<Side, PlayerMoves>;
  played: (PlayedMove & { side: Side })[];
}

const noMoves = () => ({
  castling: 0,
  castlingPly: null as number | null,
  pawnUp: null as number | null,
  pieceUp: null as number | null,
  count: Array<number>(6).fill(0),
  first: Array<number | null>(6).fill(null),
});

/** Replays a game, up to the first move that can't have been played. Without `isJudged`, leaves `played` empty. */
export function replay(startPosition: string, moves: GameRecord['moves'], isJudged: boolean): Replay {
  const state = new BoardState(startPosition);
  const sides = { white: noMoves(), black: noMoves() };
  const played: Replay['played'] = [];
  let balance = state.getMaterialBalance();
  for (const [i, { mv, thinkTime }] of moves.entries()) {
    const name = state.toMove === WHITE ? 'white' : 'black';
    const side = sides[name];
    const [column = 0, target = 0] = [mv.charCodeAt(0) - 97, mv.charCodeAt(2) - 97];
    const piece = state.get(column, Number(mv[1]) - 1)?.pieceType;
    if (piece === undefined) break;
    const ply = i + 1;
    if (isJudged) played.push({ side: name, ply, piece, stage: stageOf(state), seconds: thinkTime });
    side.count[piece] = (side.count[piece] ?? 0) + 1;
    side.first[piece] ??= ply;
    if (piece === KING && Math.abs(column - target) > 1) {
      side.castling = target > column ? 1 : 2;
      side.castlingPly = ply;
    }
    play(state, mv);
    const before = balance;
    if (state.halfMoveNumber === 0) balance = state.getMaterialBalance(); // a man was taken, or a pawn has moved
    const leader = sides[balance > 0 ? 'white' : 'black'];
    const lead = balance > 0 ? Math.min(before, balance) : -Math.max(before, balance);
    if (lead >= PAWN_UP) leader.pawnUp ??= Math.max(1, i);
    if (lead >= PIECE_UP) leader.pieceUp ??= Math.max(1, i);
  }
  return { sides, played };
}

function stageOf(state: BoardState): Stage {
  const { middlegameScore, endgameScore } = state.getGameStageScores();
  if (endgameScore > 1) return 'endgame';
  return middlegameScore > 1 ? 'middle_game' : 'opening';
}

import type { OwnGame } from '../../service/problems/tactic.ts';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import { WHITE } from '../../src/chess/piece.ts';
import { pick, type Random } from '../random.ts';
import type { Engine, Search } from '../tactics/engine.ts';
import { pairingOf } from '../tactics/pairing.ts';
import { placement, playText, positionAfter } from '../tactics/position.ts';

const LOOK = { nodes: 12_000, lines: 5, fresh: true };
/** In centipawns. A player who is further behind resigns. */
const HOPELESS = 900;
const MAX_PLIES = 200;
/** The share of moves for which a player looks less far ahead than usual. */
const HASTE = 0.3;

/** Plays a whole game between the user and an engine; the number decides who has White, the opening and the skill. */
export async function playOut(engine: Engine, player: string, number: number): Promise<Omit<OwnGame, 'missed'>> {
  const { opening, sights, random } = pairingOf(number);
  const isWhite = number % 2 === 0;
  const opponent = `Engine ${sights[isWhite ? 1 : 0]}-ply`;
  const state = positionAfter(INITIAL_FEN, ...opening.moves);
  const moves = [...opening.moves];
  const seen = new Map<string, number>();
  let result = 'd';
  while (moves.length < MAX_PLIES && state.halfMoveNumber < 100) {
    const search = await engine.search(state.toFen(), LOOK);
    const best = search.lines[0];
    const winner = state.toMove === WHITE ? 'b' : 'w';
    if (!best) {
      if (state.isCheckmate()) result = winner;
      break;
    }
    if (best.score < -HOPELESS) {
      result = winner;
      break;
    }
    const move = choose(search, sights[moves.length & 1] as number, random);
    playText(state, move);
    moves.push(move);
    const place = placement(state.toFen());
    const times = (seen.get(place) ?? 0) + 1;
    seen.set(place, times);
    if (times === 3) break;
  }
  return {
    player,
    white: isWhite ? player : opponent,
    black: isWhite ? opponent : player,
    date: new Date().toISOString().slice(0, 10).replaceAll('-', '.'),
    result,
    opening: opening.name,
    eco: opening.eco,
    moves: moves.join(' '),
  };
}

/** The move of a player who looks `sight` plies ahead, or in haste only one or two, and isn't always exact. */
function choose({ lines, atDepth }: Search, sight: number, random: Random): string {
  const depth = random() < HASTE ? 1 + Math.floor(2 * random()) : sight;
  const view = (atDepth[depth] ?? lines).filter(Boolean);
  const top = view[0]?.score ?? 0;
  const choice = pick(view, ({ score }) => Math.exp((score - top) / 25), random) ?? lines[0];
  return choice?.moves[0] as string;
}

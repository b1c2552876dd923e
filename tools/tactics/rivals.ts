import type { BoardState } from '../../src/chess/board-state.ts';
import { legalMoves } from '../../src/chess/rules/legal-moves.ts';
import { type Engine, type Line, MATE } from './engine.ts';
import { moveText } from './position.ts';

/**
 * In centipawns. In the app, solvers may try again after a move that scores at least `WINS`, or less than `CLOSE` below
 * the solution.
 */
const WINS = 175;
const CLOSE = 65;
/** In centipawns. If a glance finds a move less than this below the limits, a longer look decides. */
const DOUBT = 100;
const GLANCE = { nodes: 150_000, fresh: true };
const LONG_LOOK = { nodes: 1_000_000, fresh: true };
/** With more other good moves than this, a step asks nothing of the solver. */
const MAX_RIVALS = 5;

const isRival = ({ score }: Line, best: Line, doubt = 0) => score + doubt >= WINS || best.score - score - doubt < CLOSE;

/** Adds all other moves that are good enough to the best ones, so that none of them fails the solver. */
export async function addRivals(engine: Engine, state: BoardState, lines: Line[]): Promise<Line[]> {
  const [best, ...others] = lines as [Line, ...Line[]];
  const known = new Set(lines.map(({ moves }) => moves[0]));
  const among = Array.from(legalMoves(state, state.toMove), moveText).filter((move) => !known.has(move));
  if (among.length === 0) return lines;
  const fen = state.toFen();
  const [first] = (await engine.search(fen, { ...GLANCE, among })).lines;
  if (!first || !isRival(first, best, DOUBT)) return lines;
  const look = await engine.search(fen, { ...LONG_LOOK, lines: among.length, among });
  const rivals = look.lines.filter((line) => isRival(line, best));
  return rivals.length ? [best, ...[...others, ...rivals].sort((a, b) => b.score - a.score)] : lines;
}

/** Whether nearly every move is good enough. Only a mate is still worth finding then. */
export function asksNothing(state: BoardState, [best, ...others]: readonly Line[]): boolean {
  if (!best || best.score === MATE - 1) return false;
  const rivals = others.filter((line) => isRival(line, best)).length;
  return rivals > MAX_RIVALS || (rivals > 0 && rivals === legalMoves(state, state.toMove).length - 1);
}

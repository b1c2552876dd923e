import { legalMoves } from '../../src/chess/rules/legal-moves.ts';
import { lengthen, toRecord } from '../own-games/engine-lines.ts';
import { type Engine, isMate, type Line, type Score } from '../tactics/engine.ts';
import { positionAfter } from '../tactics/position.ts';

/** The depth to which the engine looks at every move. */
const GLANCE_PLIES = 12;
/** The number of best moves that get a deeper look. The move that was played always gets one. */
const BEST = 4;
/** The length of the lines, in plies: for the three best moves and the one played, and for all others. */
const [SHOWN_WELL, SHOWN] = [6, 2];

/** Judges all legal moves of a position, the best first, in the form of `MasterGame.judged`. */
export async function judgeMoves(engine: Engine, fen: string, played: string, depth: number): Promise<string> {
  const texts: string[] = [];
  for (const [rank, line] of (await rankMoves(engine, fen, played, depth)).entries()) {
    const isShownWell = rank < 3 || moveOf(line) === played;
    const moves = await lengthen(engine, fen, line.moves, isShownWell ? SHOWN_WELL : SHOWN);
    texts.push(`${verdict(line)} ${moves.join(' ')}`);
  }
  return texts.join(',');
}

/**
 * Every move gets a glance. The best ones and the one played also get a deeper look. Otherwise a good sacrifice could
 * pass for a mistake. To keep the other moves comparable, their scores change by as much as a deeper look usually
 * changes a score. If this brings another move among the best, it gets the deeper look, too.
 */
async function rankMoves(engine: Engine, fen: string, played: string, depth: number): Promise<Line[]> {
  const state = positionAfter(fen);
  const count = legalMoves(state, state.toMove).length;
  const glance = (await engine.search(fen, { depth: GLANCE_PLIES, lines: count, fresh: true })).lines;
  const seenWell = new Map<string, Line>();
  let ranked = glance;
  for (;;) {
    const best = ranked.slice(0, BEST).map(moveOf);
    const among = [...new Set([...best, played])].filter((move) => !seenWell.has(move));
    if (among.length === 0) return ranked;
    const { lines } = await engine.search(fen, { depth, lines: among.length, among });
    for (const line of lines) seenWell.set(moveOf(line), line);
    const change = usualChange(glance, seenWell);
    ranked = glance.map((line) => seenWell.get(moveOf(line)) ?? { ...line, score: shift(line.score, change) });
    ranked.sort((a, b) => b.score - a.score);
  }
}

const moveOf = (line: Line) => line.moves[0] as string;

/** The median change of the scores from the glance to the deeper look. */
function usualChange(glance: readonly Line[], seenWell: ReadonlyMap<string, Line>): Score {
  const changes = glance.flatMap((line) => {
    const again = seenWell.get(moveOf(line));
    return !again || isMate(line.score) || isMate(again.score) ? [] : [again.score - line.score];
  });
  return changes.sort((a, b) => a - b)[changes.length >> 1] ?? 0;
}

/** Changes a score, but not that of a mate. */
const shift = (score: Score, change: Score): Score => (isMate(score) ? score : score + change);

function verdict(line: Line): string {
  const { isMate, score } = toRecord(line);
  return `${isMate ? '#' : ''}${score}`;
}

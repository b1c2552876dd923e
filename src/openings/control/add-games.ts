import type { Move } from '../../chess/move.ts';
import { type ImportPlan, importMoves, KEEP_COMMENTS } from '../model/game-import.ts';
import type { RepertoireMoveNode } from '../model/move-node.ts';
import type { SentPosition } from '../model/records.ts';
import type { Repertoire } from '../model/repertoire.ts';
import type { SentImport } from '../repertoire-changes.ts';

const POSITIONS_PER_STEP = 100;
/** With more answers, an import could become too large for a message. Most repertoires get fewer in years. */
const MAX_ANSWERS = 50_000;

/** Adds games to a repertoire. Returns what must be sent to the service, and all moves in it. */
export function* addGames(
  repertoire: Repertoire,
  plan: ImportPlan,
  commentMode: number,
): Generator<void, { imported: SentImport; moves: RepertoireMoveNode[] }> {
  const nodes = yield* importMoves(repertoire, plan, commentMode);
  const brought = [...nodes.keys()].flatMap(({ move_id }) => move_id ?? []);
  repertoire.resetOpeningTreeData();
  const tree = repertoire.getOpeningTreeData();
  // Removes games from another start position. The service gets only the moves in the tree.
  for (const { move, fromKey } of nodes.keys()) if (!tree.getPositionNode(fromKey)) repertoire.removeMove(move);
  yield;
  repertoire.reinitSpacedRep();
  yield;
  const positions: SentPosition[] = [];
  const moves: RepertoireMoveNode[] = [];
  const answers = repertoire.collectMoves().reduce((sum, { ld }) => sum + ld.getHistoryLength(), 0);
  for (const node of repertoire.getPositionsAsArray()) {
    const own = node.getMovesForRepertoire(repertoire);
    moves.push(...own);
    const records = own.map((move) => recordOf(move, nodes.get(move), answers > MAX_ANSWERS));
    positions.push({ position: node.position, moves: records });
    if (positions.length % POSITIONS_PER_STEP === 0) yield;
  }
  const isPrivate = commentMode === KEEP_COMMENTS;
  const { repertoireId, name } = repertoire;
  const imported = { repertoireId, name, positions, brought, comments: plan.comments, isPrivate };
  return { imported, moves };
}

/**
 * The record of a move in an import. Of a move that the service has, it contains only the marks that the games bring:
 * another device may have changed the others. With `isShort`, it also leaves out the learning data of such a move.
 */
function recordOf(
  node: RepertoireMoveNode,
  imported: Move | undefined,
  isShort: boolean,
): SentPosition['moves'][number] {
  const record = node.toJSON();
  if (!node.move_id) return record;
  const { lalg, ld, repertoires, move_id } = record;
  const banno = imported?.getBoardAnnotationsJson() ?? null;
  const nags = imported?.hasNags() && { nags: imported.nags };
  return { lalg, banno, repertoires, move_id, ...nags, ...(!isShort && { ld }) };
}

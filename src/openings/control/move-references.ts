import type { RepertoireMoveNode } from '../model/move-node.ts';
import type { AddedMove, ImportReply } from '../model/records.ts';
import { readStoredKey } from '../model/stored-key.ts';

/** How a change names a move: by the service's id or, while there is none, by its position and text. */
export type MoveReference = number | string;

/** The data of a message. Those about moves name one as `moveId`, or several as `moveIds`. */
export type ChangeData = Record<string, unknown> & { moveId?: MoveReference; moveIds?: MoveReference[] };

export const nameOf = ({ fromKey, lalg }: RepertoireMoveNode) => `${fromKey} ${lalg}`;

export const referTo = (move: RepertoireMoveNode): MoveReference => move.move_id ?? nameOf(move);

/**
 * Replaces the names of moves with their ids. Leaves out moves without an id, because the service has never got them.
 * Returns false if the message was only about such a move.
 */
export function putIds(data: ChangeData, ids: ReadonlyMap<string, number>): boolean {
  const idOf = (move: MoveReference) => (typeof move === 'string' ? ids.get(move) : move);
  if (data.moveIds) data.moveIds = data.moveIds.flatMap((move) => idOf(move) ?? []);
  if (data.moveId === undefined) return true;
  const id = idOf(data.moveId);
  if (id !== undefined) data.moveId = id;
  return id !== undefined;
}

/** Reads the ids of added moves from the reply to a single move, or to an import. */
export function idsIn(reply: unknown, names: ReadonlySet<string>): [name: string, id: number][] {
  const { move_id, moves = [] } = reply as Partial<AddedMove> & ImportReply;
  const [first] = names;
  if (move_id !== undefined && first !== undefined) return [[first, move_id]];
  return moves.map(({ fen, lalg, moveId }) => {
    const name = `${fen} ${lalg}`;
    return [names.has(name) ? name : `${readStoredKey(fen)} ${lalg}`, moveId];
  });
}

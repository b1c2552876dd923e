import type { Node } from 'prosemirror-model';
import type { Mappable } from 'prosemirror-transform';
import { EXERCISES, isBlock } from '../../document/block-kinds.ts';

export interface FoundNode {
  node: Node;
  place: number;
}

/** Whether a merge deletes or restores a node only as a whole: a problem, game or variation, or a list of moves. */
export const staysWhole = ({ type: { name } }: Node) => isBlock(name) || name === 'move_list';

/** The list of moves in a problem, game or variation. A list of moves itself is returned as it is. */
export function movesIn({ node: holder, place }: FoundNode): FoundNode | undefined {
  if (holder.type.name === 'move_list') return { node: holder, place };
  let found: FoundNode | undefined;
  holder.descendants((node, offset) => {
    if (node.type.name === 'move_list') found = { node, place: place + 1 + offset };
  });
  return found;
}

/** What identifies a problem or game. Other blocks may share their ids with copies. */
const idOf = ({ type, attrs }: Node): string | undefined =>
  EXERCISES.includes(type.name) && attrs['data-uuid'] ? `${type.name} ${attrs['data-uuid']}` : undefined;

/** The problems and games of a document by their ids. Several can have the same id. */
export function gamesById(doc: Node): Map<string, FoundNode[]> {
  const games = new Map<string, FoundNode[]>();
  doc.descendants((node, place) => {
    const id = idOf(node);
    if (id) games.set(id, [...(games.get(id) ?? []), { node, place }]);
    return !id && !node.isTextblock;
  });
  return games;
}

/**
 * Calls `use` for each list of moves that is different in another document, but not deleted there. `now` is the list in
 * that document.
 */
export function changedMoves(
  doc: Node,
  way: Mappable,
  other: Node,
  use: (moves: FoundNode, now: FoundNode) => void,
): void {
  doc.descendants((node, place) => {
    if (node.type.name !== 'move_list') return;
    const { pos, deletedAfter } = way.mapResult(place, 1);
    const now = deletedAfter ? null : other.nodeAt(pos);
    if (now && now !== node && now.type === node.type) use({ node, place }, { node: now, place: pos });
  });
}

import type { Move } from '../../../chess/move.ts';
import type { ShownLine } from './line-renderer.ts';
import type { LinePlace, LineView } from './line-view.ts';

/** A move of an engine's line that the user has tapped. */
export interface TappedMove {
  line: ShownLine;
  move: Move;
  /** The number of the line, from 1. */
  lineNum: number;
  /** The number of the move within its line, from 1. This many moves are inserted. */
  moveNum: number;
  moveNode: Element;
  lineNode: Element;
}

/** The tapped line and move, and the line's place in the game. Undefined if a newer line has replaced it. */
export function readTap(moveNode: Element, lines: LineView): { tapped: TappedMove; place: LinePlace } | undefined {
  const lineNode = moveNode.closest('.ov-engine-line');
  const lineNum = Number(lineNode?.getAttribute('data-line-id'));
  const { line, place } = lines.at(lineNum) ?? {};
  const move = line?.moveList?.getMoveFromId(Number(moveNode.getAttribute('data-move-id')));
  if (!lineNode || !line?.moveList || !place || !move) return undefined;
  const moveNum = move.getPlyNumber() - line.moveList.getStartPlyNumber() + 1;
  return { tapped: { line, move, lineNum, moveNum, moveNode, lineNode }, place };
}

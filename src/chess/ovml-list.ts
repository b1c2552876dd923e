import type { LineQueries } from './line-queries.ts';
import { Move } from './move.ts';
import { type GrowingTree, isPlayable } from './move-list-edit.ts';
import { type LineWork, runNested } from './nesting.ts';
import { asList, asRecord, type OvmlMoveRecord, readOvComments } from './ovml-move.ts';

/** The moves of a game in OVML, the service's compact form. */
export interface OvmlMoveListRecord {
  /** The main line. */
  v: OvmlMoveRecord[];
  /** Comments and variations before the first move. */
  ds?: OvmlMoveRecord;
  /** Comments after the last move. */
  de?: OvmlMoveRecord;
}

/** The moves of a game as a record. */
export function movesToOv(list: LineQueries & { getMainEnd(): Move }): OvmlMoveListRecord {
  const record: OvmlMoveListRecord = { v: runNested(lineToOv(list.getFirstMove())) };
  const start = list.getListStart().toOV();
  const end = list.getMainEnd().toOV();
  const heads = list.getListStart().variations;
  if (heads?.length) start.v = heads.map((head) => runNested(lineToOv(head)));
  if (start.pc || start.ac || start.v) record.ds = start;
  if (end.pc || end.ac) record.de = end;
  return record;
}

function* lineToOv(first: Move): LineWork<OvmlMoveRecord[]> {
  const line: OvmlMoveRecord[] = [];
  let move = first;
  for (; move.next; move = move.next) {
    const record = move.toOV();
    line.push(record);
    for (const head of move.variations ?? []) {
      record.v ??= [];
      record.v.push(yield lineToOv(head));
    }
  }
  // Comments after the main line are stored by themselves. Those after a variation are added to its last move.
  const last = line.at(-1);
  const closing = move.isMainLine() ? undefined : move.toOV().pc;
  if (last && closing) last.ac = [...(last.ac ?? []), ...closing];
  return line;
}

/** Fills an empty list from a record from outside. False if that is invalid, or if a move has no man to make it. */
export function readOvMoves(record: unknown, list: GrowingTree): boolean {
  const { v, ds, de } = asRecord(record);
  if (!runNested(readLine(list, v))) return false;
  const start = list.getListStart();
  const end = list.getMainEnd();
  if (!asList(asRecord(ds).v).every((line) => runNested(readLine(list, line, start)))) return false;
  readOvComments(ds, start);
  readOvComments(de, end);
  start.updateCommentCommands();
  end.updateCommentCommands();
  return true;
}

/** Adds a line at the cursor, or as a variation of `parent`, after which the cursor comes back to where it was. */
function* readLine(list: GrowingTree, line: unknown, parent?: Move): LineWork<boolean> {
  if (!Array.isArray(line)) return false;
  const cursor = list.getCurrentMove();
  if (parent) list.setCurrentMove(parent);
  for (const record of line) {
    const move = Move.fromOV(record);
    if (!move || !isPlayable(move, list.getCurrentMove())) return false;
    if (list.getCurrentMove().atEnd) list.insertNewMove(move);
    else list.insertAsVariation(move, { ignoreIfDuplicate: false });
    // Only possible now: the evaluation's sign depends on the side to move, and that on the move's place.
    move.updateCommentCommands();
    for (const variation of asList(asRecord(record).v)) if (!(yield readLine(list, variation, move))) return false;
  }
  list.setCurrentMove(cursor);
  return true;
}

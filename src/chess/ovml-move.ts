import type { AnnotatedMove } from './annotated-move.ts';
import { outputPGNEval } from './evaluation.ts';
import { clockCommands } from './notation/comments.ts';
import { type MoveSquares, NULL_MOVE_TEXT } from './notation/lalg.ts';
import type { Colour } from './piece.ts';
import { squareAt, squareName } from './rules/squares.ts';

/** One move in OVML, the service's compact form of a game. */
export interface OvmlMoveRecord {
  /** Column and row of both squares as digits, then the letter of a promotion: "4647q". "0000" without squares. */
  m: string;
  /** A null move. */
  e?: true;
  /** NAGs. */
  n?: number[];
  /** Comments before the move. Arrows and marked squares are commands in them. */
  pc?: string[];
  /** Comments after the move. Arrows, marked squares, clocks and the evaluation are commands in them. */
  ac?: string[];
  /** Variations. */
  v?: OvmlMoveRecord[][];
}

type StoredMove = AnnotatedMove & MoveSquares & { toLALG(): string; toMove(): Colour };

/** The record of a node, without its variations. */
export function moveToOv(move: StoredMove): OvmlMoveRecord {
  const { fromColumn = 0, fromRow = 0, toColumn = 0, toRow = 0, nags } = move;
  const record: OvmlMoveRecord = { m: `${fromColumn}${fromRow}${toColumn}${toRow}${move.toLALG().slice(4)}` };
  const verdict = move.eval && move.hasEval() ? outputPGNEval(move.eval, move.toMove()) : '';
  const before = [...(move.preCommentArray ?? []), move.toBoardAnno(true)].filter(Boolean);
  const after = [...(move.postCommentArray ?? []), ...clockCommands(move), verdict, move.toBoardAnno(false)];
  if (move.emptyMove) record.e = true;
  if (nags?.length) record.n = [...nags];
  if (before.length) record.pc = before;
  if (after.some(Boolean)) record.ac = after.filter(Boolean);
  return record;
}

/** Makes a move from a record from outside, without its variations; undefined if the record is invalid. */
export function readOvMove<Move extends AnnotatedMove>(
  record: unknown,
  makeMove: (lalg: string) => Move,
): Move | undefined {
  const { m, e, n } = asRecord(record);
  const [, from, to, promotion] = (typeof m === 'string' && /^([0-7]{2})([0-7]{2})([nbrq]?)$/.exec(m)) || [];
  const lalg = e ? NULL_MOVE_TEXT : from && to && nameOf(from) + nameOf(to) + promotion;
  if (!lalg) return undefined;
  const move = makeMove(lalg);
  for (const nag of asList(n)) if (typeof nag === 'number' && Number.isSafeInteger(nag) && nag > 0) move.addNag(nag);
  readOvComments(record, move);
  return move;
}

const nameOf = ([column, row]: string) => squareName(squareAt(Number(column), Number(row)));

/** Gives a node the comments of a record, with their commands still in them. */
export function readOvComments(record: unknown, node: AnnotatedMove): void {
  const { pc, ac } = asRecord(record);
  for (const text of asList(pc)) if (typeof text === 'string') node.addPreComment(text);
  for (const text of asList(ac)) if (typeof text === 'string') node.addPostComment(text);
}

/** A value from outside as a record; an empty one if it isn't a record. */
export function asRecord(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value ? (value as Record<string, unknown>) : {};
}

/** A value from outside as a list; an empty one if it isn't a list. */
export function asList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

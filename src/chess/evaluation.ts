import { translate } from '../foundation/i18n/translate.ts';
import { BLACK, type Colour } from './piece.ts';

/** An engine's verdict on a move, from the mover's side: centipawns, or moves to mate. */
export interface MoveEval {
  isMate: boolean;
  score: number;
  depth?: number;
  /** The engine's line, in LALG. */
  pv?: string[];
  /** The same record as this one if the move was the best. `JSON.stringify` fails on that circle. */
  bestEval?: MoveEval;
  secondBestEval?: MoveEval;
  isStaleMate?: boolean;
}

/** How `getEvalScore` counts. Both are on unless switched off. */
export interface EvalScoreOptions {
  /** From White's side, and not from the mover's. */
  whiteViewEval?: boolean;
  /** Turns centipawns into pawns. */
  centiPawn?: boolean;
}

/** The score of a mate on the board. Each move until the mate takes off 1. */
const MATE_SCORE = 29999;

/** Turns the sign round. `-score` would make a negative zero of an equal position. */
const negated = (score: number, when = true) => (when ? 0 - score : score);

/**
 * Reads the argument of an "eval" command, which takes White's view. Ours are centipawns or "mate 3"; other programs
 * write pawns with a point, "0.35", or "#3". A depth can follow: "-120,18".
 */
export function readEval(text: string, mover: Colour): MoveEval | undefined {
  const [value = '', depthText = ''] = text.split(',');
  const [, mate] = /(?:mate\s|#)(.*)/.exec(value) ?? [];
  const number = Number.parseFloat(mate ?? value) * (mate === undefined && value.includes('.') ? 100 : 1);
  const score = Math.round(number) + 0;
  if (!Number.isSafeInteger(score)) return undefined;
  const verdict = mate === undefined ? fromEngineScore(score) : { isMate: true, score };
  verdict.score = negated(verdict.score, mover === BLACK);
  const depth = Number.parseInt(depthText, 10);
  return Number.isSafeInteger(depth) ? { ...verdict, depth } : verdict;
}

/** Engines write a mate as a score close to one of two bounds. */
function fromEngineScore(score: number): MoveEval {
  const size = Math.abs(score);
  if (size <= 29000) return { isMate: false, score };
  return { isMate: true, score: negated((size > 31000 ? 32767 : MATE_SCORE) - size, score < 0) };
}

/** A verdict as a comment command, which takes White's view; with `inPawns` as other programs read it. */
export function outputPGNEval({ isMate, score, depth }: MoveEval, mover: Colour, inPawns = false): string {
  const value = negated(score, mover === BLACK);
  const text = inPawns && !isMate ? (value / 100).toFixed(2) : value;
  return `[%eval ${isMate ? (inPawns ? '#' : 'mate ') : ''}${text}${depth ? `,${depth}` : ''}]`;
}

/** A verdict for the reader, "+0.35" or "mate -2": from the mover's side or from White's, turned round by `flip`. */
export function evalToString(verdict: MoveEval, toMove?: Colour, whiteView?: boolean, flip?: boolean): string;
export function evalToString(
  verdict: MoveEval | undefined,
  toMove?: Colour,
  whiteView?: boolean,
  flip?: boolean,
): string | undefined;
export function evalToString(verdict: MoveEval | undefined, toMove?: Colour, whiteView = false, flip = false) {
  if (!verdict) return undefined;
  const score = negated(negated(verdict.score, whiteView && toMove === BLACK), flip);
  return verdict.isMate ? `${translate('mate')} ${score}` : (score > 0 ? '+' : '') + (score / 100).toFixed(2);
}

/** A verdict in centipawns, in which a mate counts as twelve pawns. */
export function normalisedEvalScore(verdict: MoveEval | undefined): number {
  if (!verdict) return 0;
  return verdict.isMate ? negated(1200, verdict.score < 0) : verdict.score;
}

/** The part of a tree's node that `evalScore` needs. */
interface JudgedNode {
  readonly eval: MoveEval | undefined;
  readonly atEnd: boolean | undefined;
  readonly prev: JudgedNode | undefined;
  toMove(): Colour;
  getBoardState(): { isCheckmate(): boolean } | undefined;
}

/** A node's evaluation as one number for graphs, or 0. The end of a line takes it from the move before. */
export function evalScore(node: JudgedNode, { whiteViewEval = true, centiPawn = true }: EvalScoreOptions = {}): number {
  if (!node.eval) return node.atEnd && node.prev?.eval ? finalScore(node, evalScore(node.prev)) : 0;
  const { isMate, score } = node.eval;
  const own = isMate ? negated(MATE_SCORE - Math.abs(score), score < 0) : score / (centiPawn ? 100 : 1);
  return negated(own, whiteViewEval && node.toMove() === BLACK);
}

function finalScore(end: JudgedNode, before: number): number {
  if (end.getBoardState()?.isCheckmate()) return negated(MATE_SCORE, end.toMove() !== BLACK);
  return Math.abs(before) > 20000 ? before + Math.sign(before) : before;
}

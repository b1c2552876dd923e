import type { AnnotatedMove } from './annotated-move.ts';
import { outputPGNEval } from './evaluation.ts';
import { NagTable } from './nags.ts';
import { clockCommands, escapeComment } from './notation/comments.ts';
import { moveNumber } from './notation/numbered-move.ts';
import type { SanOptions } from './notation/san.ts';
import { type Colour, WHITE } from './piece.ts';
import { colourOf, EMPTY } from './rules/squares.ts';
import { type Step, viewPosition } from './view-position.ts';

/** What is written of each move. By default: number, move, NAGs and comments. */
export interface PgnTextOptions {
  ignoreNags?: boolean;
  /** Writes " $1" in place of "!". On by default. */
  outputNumericalNag?: boolean;
  ignoreComments?: boolean;
  trimSpaceOnComments?: boolean;
  /** Arrows and marked squares. */
  outputBoardAnnotations?: boolean;
  outputMoveTimes?: boolean;
  /** Evaluations: in centipawns as we read them, or in pawns as other programs do. */
  outputEvals?: boolean | 'pawns';
  /** Leaves out " e.p.", which isn't valid PGN. On by default. */
  strictPGN?: boolean;
}

/** How a single move is written. */
export interface MovePgnOptions extends PgnTextOptions {
  /** Writes the number of a Black move, too. */
  forceMoveNumber?: boolean;
  noMoveNumber?: boolean;
  /** Half moves before the game's first one. */
  offsetMoveNumber?: number;
  /** Writes the move number 0 as 1. */
  zeroHack?: boolean;
  /** Piece letters of the user's language. */
  i18n?: boolean;
}

type WrittenMove = AnnotatedMove &
  Step & { toMove(): Colour; getMoveNumber(): number; toSAN(options: SanOptions): string };

/** Writes one move with its annotations. */
export function moveToPgn(move: WrittenMove, options: MovePgnOptions = {}): string {
  if (!viewPosition(move)) return 'NO_STATE';
  const { strictPGN = true, i18n } = options;
  let text = numberText(move, options) + move.toSAN({ strictPGN, i18n }) + nagsText(move, options);
  if (move.preCommentArray || move.postCommentArray) {
    text = [...braced(move.preCommentArray, options), text, ...braced(move.postCommentArray, options)].join(' ');
  }
  if (options.outputMoveTimes) for (const command of clockCommands(move)) text += ` {${command}}`;
  if (options.outputEvals && move.eval && move.hasEval()) {
    text += ` {${outputPGNEval(move.eval, move.toMove(), options.outputEvals === 'pawns')}}`;
  }
  if (!options.outputBoardAnnotations) return text;
  return [bracedMarks(move, true), text, bracedMarks(move, false)].filter(Boolean).join(' ');
}

/** Whether the man is not of the side to move, as in a plan that is given as "1.e4 2.d4 3.Nc3". */
export function isOutOfTurn(move: Step): boolean {
  const state = viewPosition(move);
  const man = move.code < 0 ? EMPTY : (state?.squares[move.code & 63] ?? EMPTY);
  return man !== EMPTY && colourOf(man) !== state?.toMove;
}

function numberText(move: WrittenMove, options: MovePgnOptions): string {
  const { forceMoveNumber, noMoveNumber, offsetMoveNumber = 0, zeroHack } = options;
  // For a move out of turn, only the dots tell whose it is.
  const outOfTurn = isOutOfTurn(move);
  const isWhite = (move.toMove() === WHITE) !== outOfTurn;
  if (noMoveNumber || (!isWhite && !forceMoveNumber && !outOfTurn)) return '';
  return moveNumber((move.getMoveNumber() || (zeroHack ? 1 : 0)) + Math.trunc((offsetMoveNumber + 1) / 2), isWhite);
}

function nagsText({ nags }: AnnotatedMove, { ignoreNags, outputNumericalNag = true }: MovePgnOptions): string {
  if (!nags || ignoreNags) return '';
  nags.sort((a, b) => a - b);
  return nags.map((nag) => (outputNumericalNag ? ` $${nag}` : NagTable.getNag(nag).glyph)).join('');
}

function braced(comments: readonly string[] = [], options: PgnTextOptions): string[] {
  return bracedComments(
    options.outputMoveTimes ? comments : comments.filter((text) => !text.includes('%clk')),
    options,
  );
}

/** Puts comments in braces, with a blank inside unless there is one already: they would grow at every save. */
export function bracedComments(comments: readonly string[] = [], options: PgnTextOptions): string[] {
  if (options.ignoreComments) return [];
  const blank = (char = '') => (/\s/.test(char) ? '' : ' ');
  return comments.map((comment) => {
    const text = escapeComment(comment, options.trimSpaceOnComments);
    return `{${blank(text[0])}${text}${blank(text.at(-1))}}`;
  });
}

/** The arrows and marked squares of one side as a comment; the empty text when it has none. */
export function bracedMarks(move: AnnotatedMove, pre: boolean): string {
  return move.hasBoardAnnotations(pre) ? `{${escapeComment(move.toBoardAnno(pre))}}` : '';
}

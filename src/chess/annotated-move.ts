import { makeEvalFromNextEval } from './engine-lines.ts';
import { evalToString, type MoveEval, normalisedEvalScore, outputPGNEval, readEval } from './evaluation.ts';
import {
  type ArrowAnnotation,
  arrowSquareColours,
  type BoardAnnotationsJson,
  copyMarks,
  type MarkMove,
  marksCodes,
  marksCommands,
  outputArrowComment,
  outputSquareComment,
  readArrows,
  readSquares,
  type SquareAnnotation,
  storedLalg,
} from './marks.ts';
import {
  escapeComment,
  readClockCommand,
  stripPGNFormatComments,
  takeCommands,
  unescapeComment,
} from './notation/comments.ts';
import type { Colour } from './piece.ts';

/** The comments before a move (-1), after it (1), or both (0). */
type WhichComments = -1 | 0 | 1;

/** "?", "??", "!?" and "?!". */
const QUESTION_NAGS = [2, 4, 5, 6];

const listName = (pre: boolean) => (pre ? 'preCommentArray' : 'postCommentArray');
const matcher = (text: string, exact: boolean) => (comment: string) =>
  exact ? comment === text : comment.includes(text);
const cloneMove = (move: MarkMove) => move.clone();

/** Appends the items of several lists to the first one. */
function joined<T>(list: T[] = [], more: T[][]): T[] {
  for (const item of more.flat()) list.push(item);
  return list;
}

/** The half of `Move` that holds what is said about a move: NAGs, comments, arrows and squares, verdict and clocks. */
export abstract class AnnotatedMove {
  static readonly arrowSquareColours = arrowSquareColours;
  static readonly escapeComment = escapeComment;
  static readonly unescapeComment = unescapeComment;
  static readonly stripPGNFormatComments = stripPGNFormatComments;
  static readonly outputArrowComment = outputArrowComment;
  static readonly outputSquareComment = outputSquareComment;
  static readonly evalToString = evalToString;
  static readonly normalisedEvalScore = normalisedEvalScore;
  static readonly makeEvalFromNextEval = makeEvalFromNextEval;
  static readonly outputPGNEval = outputPGNEval;

  // `declare` creates no field: few moves have these, and the others should take no memory for them.
  declare nags: number[] | undefined;
  /** CSS classes for the move's place in a list. */
  declare classes: string[] | undefined;
  declare preCommentArray: string[] | undefined;
  declare postCommentArray: string[] | undefined;
  declare preArrows: ArrowAnnotation[] | undefined;
  declare postArrows: ArrowAnnotation[] | undefined;
  declare preSquares: SquareAnnotation[] | undefined;
  declare postSquares: SquareAnnotation[] | undefined;
  declare eval: MoveEval | undefined;
  /** Seconds that the move took. */
  declare thinkTime: number | undefined;
  /** Seconds on the mover's clock after the move. */
  declare timeRemaining: number | undefined;

  abstract prev: { atStart?: boolean | undefined } | undefined;
  /** The side that makes the move; undefined if it has no position. */
  protected abstract _mover(): Colour | undefined;
  protected abstract _markMove(lalg: string): MarkMove;

  getNags(): number[] | undefined {
    return this.nags;
  }

  setNags(nags: number[] | undefined): void {
    this.nags = nags;
  }

  addNag(nag: number): void {
    if (this.nags) this.nags.push(nag);
    else this.nags = [nag];
  }

  hasNags(): boolean {
    return Boolean(this.nags?.length);
  }

  /** The NAG itself if the move has it, else undefined. */
  hasNag(nag: number): number | undefined {
    return this.nags?.includes(nag) ? nag : undefined;
  }

  /** A NAG of the move whose glyph holds a question mark. */
  hasQuestionNag(): number | undefined {
    return QUESTION_NAGS.find((nag) => this.hasNag(nag));
  }

  addClass(name: string): void {
    if (!this.classes?.includes(name)) this.classes = [...(this.classes ?? []), name];
  }

  removeClass(name: string): void {
    this.classes = this.classes?.filter((other) => other !== name);
  }

  /** Replaces the comments before the move and carries out their commands. */
  setPreCommentArray(comments: readonly string[]): void {
    this.preCommentArray = this._takeCommands(comments, true);
  }

  /** Replaces the comments after the move and carries out their commands. */
  setPostCommentArray(comments: readonly string[]): void {
    this.postCommentArray = this._takeCommands(comments, false);
  }

  /** Carries out the commands in the comments, and removes them from the text. */
  updateCommentCommands(which: WhichComments = 0): void {
    if (which <= 0 && this.preCommentArray) this.setPreCommentArray(this.preCommentArray);
    if (which >= 0 && this.postCommentArray) this.setPostCommentArray(this.postCommentArray);
  }

  /**
   * Adds comments and carries out their commands. Unlike the setters above, it doesn't read the older comments again,
   * and keeps the arrows and squares that are there. The PGN reader passes the `mover`, which saves computing the
   * position.
   */
  addReadComments(comments: readonly string[], pre: boolean, mover?: Colour): void {
    for (const text of this._takeCommands(comments, pre, true, mover)) this._addComment(text, pre);
  }

  /** Carries out commands in comments. Returns the comments without these, and drops those that are then empty. */
  private _takeCommands(comments: readonly string[], pre: boolean, keepMarks = false, mover?: Colour): string[] {
    if (!comments.some((text) => text.includes('[%'))) return comments.filter(Boolean);
    const arrows = comments.map((text) => readArrows(text, this._markMove));
    const squares = comments.map((text) => readSquares(text, this._markMove));
    if (arrows.some((list) => list.length) || squares.some((list) => list.length)) {
      const side = pre ? 'pre' : 'post';
      this[`${side}Arrows`] = joined(keepMarks ? this[`${side}Arrows`] : [], arrows);
      this[`${side}Squares`] = joined(keepMarks ? this[`${side}Squares`] : [], squares);
    }
    const readsEvals = !pre || Boolean(this.prev?.atStart);
    const rests = comments.map((text, i) =>
      takeCommands(text, (name, argument) => {
        if (name === 'cal' || name === 'csl') return Boolean((name === 'cal' ? arrows : squares)[i]?.length);
        if (name === 'eval') return readsEvals && this._takeEval(argument, mover ?? this._mover());
        return name === 'evp' ? readsEvals : !pre && readClockCommand(this, name, argument);
      }),
    );
    return rests.filter(Boolean);
  }

  private _takeEval(text: string, mover: Colour | undefined): boolean {
    const verdict = mover === undefined ? undefined : readEval(text, mover);
    if (verdict) this.eval = verdict;
    return verdict !== undefined;
  }

  private _addComment(text: string, pre: boolean): void {
    const comments = this[listName(pre)];
    if (comments) comments.push(text);
    else this[listName(pre)] = [text];
  }

  /** Adds a comment without carrying out its commands, like the next two methods. */
  addPreComment(text: string): void {
    this._addComment(text, true);
  }

  addPostComment(text: string): void {
    this._addComment(text, false);
  }

  prependPreComment(text: string): void {
    this.preCommentArray = [text, ...(this.preCommentArray ?? [])];
  }

  getAllComments(): string[] {
    return [...(this.preCommentArray ?? []), ...(this.postCommentArray ?? [])];
  }

  /** Changes one comment, or adds it behind the last, and carries out the commands of that side. */
  changeCommentAtIndex(text: string, pre = false, index = 0): void {
    this._editComments(pre, (comments) => [...comments.slice(0, index), text, ...comments.slice(index + 1)]);
  }

  deleteComment(index: number, pre = false): void {
    this._editComments(pre, (comments) => comments.filter((_, i) => i !== index));
  }

  /** Removes the comments of one side that hold a text, or with `exact` those that are this text. */
  removeCommentsMatchingString(text: string, pre = false, exact = false): void {
    const matches = matcher(text, exact);
    if (!text || !this[listName(pre)]?.some(matches)) return;
    this._editComments(pre, (comments) => comments.filter((comment) => !matches(comment)));
  }

  private _editComments(pre: boolean, edit: (comments: readonly string[]) => string[]): void {
    this[listName(pre)] = this._takeCommands(edit(this[listName(pre)] ?? []), pre);
  }

  /** Replaces the first comment of one side that holds a text, or with `exact` the first that is this text. */
  replaceCommentMatchingString(text: string, replacement: string, pre = false, exact = false): void {
    const comments = this[listName(pre)] ?? [];
    const index = comments.findIndex(matcher(text, exact));
    if (index >= 0) comments[index] = replacement;
  }

  /** Removes the comments that hold a text; without a text, all. */
  removeAllComments(text?: string): void {
    for (const pre of [false, true]) {
      if (text) this.removeCommentsMatchingString(text, pre);
      else this[listName(pre)] = [];
    }
  }

  /** Replaces every match of a pattern by a blank, and drops comments that are then empty. */
  stripCommentsMatchingRegex(pattern: RegExp, which: WhichComments = 0): void {
    const everywhere = pattern.global ? pattern : new RegExp(pattern, `${pattern.flags}g`);
    const strip = (comments: string[] = []) =>
      comments.map((comment) => comment.replace(everywhere, ' ').trim()).filter(Boolean);
    if (which <= 0) this.preCommentArray = strip(this.preCommentArray);
    if (which >= 0) this.postCommentArray = strip(this.postCommentArray);
  }

  hasComments(which: WhichComments = 0, { includeBoardAnnotations = false } = {}): boolean {
    const has = (pre: boolean) =>
      Boolean(this[listName(pre)]?.length) || (includeBoardAnnotations && this.hasBoardAnnotations(pre));
    return (which <= 0 && has(true)) || (which >= 0 && has(false));
  }

  /**
   * Copies comments, arrows and marked squares into another move. If this move has none of a kind, the other one keeps
   * its own.
   */
  copyCommentsToMove(target: AnnotatedMove, withAnnotations = true): void {
    if (this.preCommentArray?.length) target.preCommentArray = [...this.preCommentArray];
    if (this.postCommentArray?.length) target.postCommentArray = [...this.postCommentArray];
    if (withAnnotations && this.hasAnnotations()) copyMarks(this, target, cloneMove);
  }

  /** Whether arrows or marked squares are shown before the move, or after it. */
  hasBoardAnnotations(pre: boolean): boolean {
    return Boolean(
      pre ? this.preArrows?.length || this.preSquares?.length : this.postArrows?.length || this.postSquares?.length,
    );
  }

  hasAnnotations(): boolean {
    return this.hasBoardAnnotations(true) || this.hasBoardAnnotations(false);
  }

  /** The arrows and marked squares of one side as comment commands; the empty text when it has none. */
  toBoardAnno(pre = true): string {
    return pre ? marksCommands(this.preArrows, this.preSquares) : marksCommands(this.postArrows, this.postSquares);
  }

  /** Marked squares and arrows of both sides as comment commands. They contain text from outside: escape it. */
  arrowsAndSquaresToCodeString({ onlyPre = false } = {}): string {
    return marksCodes(this, onlyPre);
  }

  /** Replaces all arrows and marked squares by copies of another move's. */
  copyAnnotationsFromMove({ preArrows, preSquares, postArrows, postSquares }: AnnotatedMove): void {
    this.preArrows = this.preSquares = this.postArrows = this.postSquares = undefined;
    copyMarks({ preArrows, preSquares, postArrows, postSquares }, this, cloneMove);
  }

  /** The arrows and marked squares for storing; null when there are none. */
  getBoardAnnotationsJson(): BoardAnnotationsJson | null {
    if (!this.hasAnnotations()) return null;
    const record: BoardAnnotationsJson = {};
    copyMarks<MarkMove, unknown>(this, record, (move) => move.toLALG());
    return record;
  }

  /** Takes over stored arrows and marked squares. If the record has none of a kind, this move keeps its own. */
  setBoardAnnotationsFromJson(record?: BoardAnnotationsJson | null): void {
    if (record) copyMarks<unknown, MarkMove>(record, this, (stored) => this._markMove(storedLalg(stored)));
  }

  hasEval(): boolean {
    return typeof this.eval?.score === 'number';
  }

  hasMoveTime(): boolean {
    return this.thinkTime !== undefined;
  }

  hasTimeRemaining(): boolean {
    return this.timeRemaining !== undefined;
  }

  getThinkTime(): number | null {
    return this.thinkTime ?? null;
  }
}

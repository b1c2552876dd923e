import type { MoveListRenderer } from '../../board/notation/move-list-renderer.ts';
import type { Move } from '../../chess/move.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { EXPLAINED, hasNag, NO_COMMENT, OPPONENT_LINE, OTHER_SOLUTION } from './codes.ts';
import type { Solution } from './read-solution.ts';

const NOTHING = html``;
const isEmpty = (text: Markup) => String(text) === '';

/**
 * The author's comments on the moves of a problem. Its methods take moves of the tree that is used for solving. The
 * comments come from the author's own game, which has no engine's lines.
 */
export class Commentary {
  private readonly _solution: Solution;
  private readonly _renderer: MoveListRenderer;

  constructor(solution: Solution, renderer: MoveListRenderer) {
    this._solution = solution;
    this._renderer = renderer;
  }

  /** The author's move that leads to the same position. If there is none, the move itself. */
  original(move: Move): Move {
    return this._find(move) ?? move;
  }

  /** The text before the user's first move. */
  introduction(): Markup {
    const { start, openingMove } = this._solution;
    const move = this.original(start);
    return openingMove ? this._introduced(move, this._after(move)) : this._before(move);
  }

  /** The introduction of a problem without other comments. Undefined unless the author has marked it to be shown. */
  preface(): Markup | undefined {
    const move = this.original(this._solution.start);
    return move.preCommentArray?.[0]?.includes('%fmt show-pre-comment') ? this._before(move) : undefined;
  }

  /** The comment on a move, without its variations. */
  comment(move: Move): Markup {
    return this._after(this.original(move));
  }

  /** The comment on a move, with its variations. */
  withLines(move: Move): Markup {
    return this._withLines(this.original(move));
  }

  /** The comments before and after a move, with its variations. */
  inFull(move: Move): Markup {
    const original = this.original(move);
    return this._introduced(original, this._withLines(original));
  }

  /** The comment on the last move of a line. Leaves out variations that are still to be solved. */
  atLineEnd(move: Move): Markup {
    const original = this.original(move);
    const keepsLines = original.variations?.some((head) => hasNag(head, OPPONENT_LINE, OTHER_SOLUTION));
    return original.emptyMove || keepsLines ? this._after(original) : this._withLines(original);
  }

  /** Why a recorded move is a mistake. */
  refutation(head: Move | undefined): Markup {
    if (!head?.hasComments()) return NOTHING;
    const original = this._find(head);
    if (!original) return this._after(head);
    return hasNag(original, NO_COMMENT) ? NOTHING : this._renderer.getVariationHTML(original);
  }

  /** Why a recorded move deserves another try. */
  explanation(head: Move | undefined): Markup | undefined {
    const move = head && this._find(head);
    if (!move || hasNag(move, NO_COMMENT)) return undefined;
    if (!hasNag(move, EXPLAINED)) return this._renderer.getVariationHTML(move);
    const [before, after] = [this._before(move), this._after(move)];
    if (isEmpty(before) || isEmpty(after)) return [before, after].find((text) => !isEmpty(text));
    const name = move.toPGN({ forceMoveNumber: true, ignoreNags: true, ignoreComments: true, i18n: true });
    return html`${before} ${name} ${after}`;
  }

  private _find(move: Move): Move | undefined {
    const { game, tree } = this._solution;
    return tree === game.moveList ? move : game.moveList.findFen({ fen: move.toAfterMoveFen() });
  }

  private _withLines(move: Move): Markup {
    const text = this._after(move);
    return isEmpty(text) || !move.variations ? text : html`${text} ${this._renderer.getVariationsHTML(move)}`;
  }

  /** Puts the comment before a move in front of `text`. If there are both, the move itself must stand between them. */
  private _introduced(move: Move, text: Markup): Markup {
    const before = this._before(move);
    if (isEmpty(before)) return text;
    return isEmpty(text) ? before : this._renderer.getMoveHTML(move, true);
  }

  private _before(move: Move): Markup {
    return this._render(move, move.preCommentArray, true);
  }

  private _after(move: Move): Markup {
    return this._render(move, move.postCommentArray, false);
  }

  private _render(move: Move, comments: string[] | undefined, before: boolean): Markup {
    if (!comments || hasNag(move, NO_COMMENT)) return NOTHING;
    return this._renderer.getCommentsMarkDown(move, comments, before).s;
  }
}

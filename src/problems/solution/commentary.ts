import type { MoveListRenderer } from '../../board/notation/move-list-renderer.ts';
import type { Move } from '../../chess/move.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { EXPLAINED, hasNag, NO_COMMENT, OPPONENT_LINE, OTHER_SOLUTION } from './codes.ts';
import type { Solution } from './read-solution.ts';

const NOTHING = html``;
const isEmpty = (text: Markup) => String(text) === '';

/**
 * What the author of a problem has to say about its moves. It is asked with moves of the tree that is walked, and
 * answers from the author's own game, which has no engine's lines.
 */
export class Commentary {
  private readonly _solution: Solution;
  private readonly _renderer: MoveListRenderer;

  constructor(solution: Solution, renderer: MoveListRenderer) {
    this._solution = solution;
    this._renderer = renderer;
  }

  /** The author's move that leads to the same position; the move itself when he has none. */
  original(move: Move): Move {
    return this._find(move) ?? move;
  }

  /** What is read before the solver's first move. */
  introduction(): Markup {
    const { start, openingMove } = this._solution;
    const move = this.original(start);
    return openingMove ? this._introduced(move, this._after(move)) : this._before(move);
  }

  /** The introduction of a problem that otherwise says nothing, if its author insists on one. */
  preface(): Markup | undefined {
    const move = this.original(this._solution.start);
    return move.preCommentArray?.[0]?.includes('%fmt show-pre-comment') ? this._before(move) : undefined;
  }

  /** The comment on a move, without a word about other moves. */
  comment(move: Move): Markup {
    return this._after(this.original(move));
  }

  /** The comment on a move, and the lines that it speaks of. */
  withLines(move: Move): Markup {
    return this._withLines(this.original(move));
  }

  /** All that is said around a move. */
  inFull(move: Move): Markup {
    const original = this.original(move);
    return this._introduced(original, this._withLines(original));
  }

  /** The comment on a line's last move. Lines that are yet to be solved stay unseen. */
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

  /** Between a comment before a move and one after it, the move itself has to stand. */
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

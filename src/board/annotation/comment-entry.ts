import './comment-editor.ts';
import { EventElement } from '../../foundation/component/event-element.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { listen } from '../../foundation/lifetime.ts';
import { fill, html } from '../../foundation/markup.ts';
import { RadioGroupElement } from '../../ui/controls/choice-groups.ts';
import type { TickControl } from '../../ui/controls/tick-control.ts';
import type { CommentSide } from '../contracts.ts';
import type { MoveCommentEditor } from './comment-editor.ts';

/** The trimmed comment before or after a move. */
export interface EditedComment {
  comment: string;
  preComment: boolean;
}

type Comments = readonly string[];

const BEFORE = 0;
const AFTER = 1;

/** The editor for the comment before a move or the one after it, with a choice between the two. */
export class MoveCommentEntry extends EventElement<{ commentChanged: { comment: EditedComment } }> {
  private readonly _life = new AbortController();
  private _editor: MoveCommentEditor | undefined;
  private _comments: [before: Comments, after: Comments] = [[], []];
  /** The side whose text the editor holds. */
  private _side: CommentSide = AFTER;

  connectedCallback(): void {
    if (this._editor) return;
    const choices = [
      { label: translate('Before move'), value: String(BEFORE) },
      { label: translate('After move'), value: String(AFTER), checked: true },
    ];
    const radios = RadioGroupElement.create({
      name: 'commentPosition',
      classes: 'ov-before-after-radio-group',
      choices,
    });
    const noFocus = this.hasAttribute('no-auto-focus') && html` no-auto-focus`;
    fill(this, html`<move-comment-editor${noFocus}></move-comment-editor>${radios}`);
    const { signal } = this._life;
    const group = this.lastElementChild as RadioGroupElement;
    this._editor = this.firstElementChild as MoveCommentEditor;
    listen(this._editor, 'commentChanged', ({ comment }) => this._edited(comment.trim()), signal);
    group.addEventListener('change', () => this._show(Number(group.getValue()) as CommentSide), { signal });
  }

  /** Shows the comments of one side, joined. If that side has none, shows the other one unless `keepSide` is set. */
  setComment(before: Comments, after: Comments, keepSide = false, side = this._side): void {
    this.flush();
    this._comments = [before, after];
    const filled = ([side, AFTER, BEFORE] as const).find((one) => this._textOf(one));
    this._show(keepSide ? side : (filled ?? side));
  }

  /** Takes over the comments of the move from a newer version of the game, without disturbing a user who is typing. */
  renewComment(before: Comments, after: Comments): void {
    this._comments = [before, after];
    this._editor?.renewComment(this._textOf(this._side));
  }

  /** Reports a pending change now. */
  flush(): void {
    this._editor?.flush();
  }

  override destroy(): void {
    this._editor?.destroy();
    this._life.abort();
  }

  private _show(side: CommentSide): void {
    this.flush();
    this._side = side;
    const radio = this.querySelectorAll<TickControl>('ov-radio')[side];
    if (radio) radio.checked = true;
    this._editor?.setComment(this._textOf(side));
  }

  private _textOf(side: CommentSide): string {
    return this._comments[side]
      .map((comment) => comment.trim())
      .join(' ')
      .trim();
  }

  private _edited(comment: string): void {
    this._comments[this._side] = [comment];
    this.fire('commentChanged', { comment: { comment, preComment: this._side === BEFORE } });
  }
}

customElements.define('move-comment-entry', MoveCommentEntry);

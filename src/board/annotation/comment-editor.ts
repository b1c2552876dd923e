import { EventComponent } from '../../foundation/component/event-element.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { afterWord } from '../../foundation/input/open-word.ts';
import { fill, html } from '../../foundation/markup.ts';
import { LocalStore } from '../../foundation/storage/local-store.ts';
import { mergeText } from '../../foundation/util/merge-text.ts';
import { ToggleElement } from '../../ui/controls/toggle.ts';
import type { CommentView } from './comment-view.ts';
import { PlainCommentView } from './plain-comment-view.ts';
import { RichCommentView } from './rich-comment-view.ts';

interface EditorOptions {
  viewType: 'markdown' | 'wysiwyg';
}

const store = new LocalStore('move-comment-editor');

/** An editor for one comment, either as Markdown or formatted. It remembers which of the two the user chose. */
export class MoveCommentEditor extends EventComponent<{ commentChanged: { comment: string } }> {
  static override componentName = 'move-comment-editor';
  private _view: CommentView | undefined;
  private _isRich = store.getObject<EditorOptions>('options')?.viewType === 'wysiwyg';
  /** The text that the view and its owner last had in common. */
  private _told = '';
  /** The text with others' changes that can't be shown yet. */
  private _renewed: string | undefined;

  async render(): Promise<void> {
    const markup = ToggleElement.create({ label: translate('WYSIWYG'), checked: this._isRich }, 'ov-wysiwyg-toggle');
    fill(this, html`<div class="ov-move-comment-editor-container"></div>${markup}`);
    const toggle = this.keep(this.lastElementChild as ToggleElement);
    const { signal } = this._life;
    toggle.addEventListener('change', () => this._switchTo(toggle.checked), { signal });
    this.addEventListener('focusout', () => this._showRenewed(), { signal });
    this.setComment('');
  }

  /** Shows another text. First reports a pending change of the old one. */
  setComment(text: string): void {
    const place = this.firstElementChild;
    if (!place || this._life.signal.aborted) return;
    // Takes the focus only if the text already had it: on a phone, the focus opens the keyboard. Without the focus, the
    // keys of a user who is typing would go to the board.
    const keepsFocus = place.contains(document.activeElement) && !this.hasAttribute('no-auto-focus');
    this._view?.destroy();
    this._told = text;
    this._renewed = undefined;
    const View = this._isRich ? RichCommentView : PlainCommentView;
    this._view = new View(place, text, (comment) => this._changed(comment));
    if (keepsFocus) this._view.focus();
  }

  /** Takes over what others have changed in the text, without disturbing a user who is typing. */
  renewComment(text: string): void {
    this._renewed = text;
    this._showRenewed();
  }

  getComment(): string {
    return this._view?.getText() ?? '';
  }

  /** Reports a pending change now. */
  flush(): void {
    this._view?.flush();
  }

  override destroy(): void {
    super.destroy();
    this._view?.destroy();
    this._view = undefined;
  }

  private _changed(text: string): void {
    if (this._renewed !== undefined) this._renewed = mergeText(this._told.trim(), this._renewed, text);
    this._told = text;
    this.fire('commentChanged', { comment: this._renewed ?? text });
    queueMicrotask(() => this._showRenewed()); // by then, the view has read all that was typed
  }

  private _showRenewed(): void {
    const show = () => {
      if (this._renewed === undefined || !this._view?.renew(this._renewed)) return;
      this._told = this._renewed;
      this._renewed = undefined;
    };
    if (this._renewed !== undefined) afterWord(this, show, this._life.signal);
  }

  private _switchTo(isRich: boolean): void {
    if (isRich === this._isRich) return;
    this._isRich = isRich;
    store.setObject('options', { viewType: isRich ? 'wysiwyg' : 'markdown' } satisfies EditorOptions);
    this.flush();
    this.setComment(this._renewed ?? this.getComment());
  }
}

ComponentFactory.define(MoveCommentEditor);

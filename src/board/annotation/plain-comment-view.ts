/*
 * Shows a comment's text in a text area and passes the user's changes to a callback. Input events
 * go through `_typed`, which decides when to call `flush`; leaving the field or destroying the
 * view flushes too. `_told` is the text last reported or received, and only a difference from it
 * is reported. `renew` moves `_told` on when a newer text arrives from outside.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { rewriteField } from '../../foundation/input/rewrite-field.ts';
import { fill } from '../../foundation/markup.ts';
import { mergeText } from '../../foundation/util/merge-text.ts';
import { TextFieldElement } from '../../ui/controls/text-field.ts';
import type { CommentView } from './comment-view.ts';

/** Time without a key after which a burst of typing has ended. */
const QUIET_MS = 250;

/** Edits a comment as Markdown in a text area. Of a burst of typing, reports only the first and the last change. */
export class PlainCommentView implements CommentView {
  private readonly _life = new AbortController();
  private readonly _field: TextFieldElement;
  private readonly _changed: (text: string) => void;
  private _told: string;
  private _quiet: ReturnType<typeof setTimeout> | undefined;

  constructor(place: Element, text: string, changed: (text: string) => void) {
    const label = translate('Comment');
    fill(place, TextFieldElement.create({ fieldType: 'textarea', rows: 5, cols: 40, label, value: text }));
    this._field = place.firstElementChild as TextFieldElement;
    this._changed = changed;
    this._told = this.getText();
    const { signal } = this._life;
    // Pasted, dictated and corrected text fires no key events.
    for (const type of ['input', 'keyup']) this._field.addEventListener(type, () => this._typed(), { signal });
    this._field.addEventListener('focusout', () => this.flush(), { signal });
  }

  getText(): string {
    return this._field.value ?? '';
  }

  focus(): void {
    this._field.querySelector('textarea')?.focus();
  }

  renew(text: string): boolean {
    const area = this._field.querySelector('textarea');
    if (!area || text === this._told.trim()) return true;
    rewriteField(area, mergeText(this._told.trim(), text, area.value));
    // Set to the received text and not to the merged one, so that the next `flush` still reports
    // what the user has added.
    this._told = text;
    return true;
  }

  flush(): void {
    clearTimeout(this._quiet);
    this._quiet = undefined;
    if (this.getText() === this._told) return;
    this._told = this.getText();
    this._changed(this._told);
  }

  destroy(): void {
    // Must come first: it reports typing that still waits for the timer, and it needs the field.
    this.flush();
    this._life.abort();
    this._field.destroy();
    this._field.remove();
  }

  private _typed(): void {
    // No timer means that a burst begins. Keys at 0, 100 and 200 ms report at 0 and then at 450,
    // when `flush` clears `_quiet` for the next burst.
    if (this._quiet === undefined) this.flush();
    clearTimeout(this._quiet);
    this._quiet = setTimeout(() => this.flush(), QUIET_MS);
  }
}

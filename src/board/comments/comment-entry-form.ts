import { translate } from '../../foundation/i18n/translate.ts';
import { fill, html } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import { CheckboxElement } from '../../ui/controls/checkbox.ts';
import { TextFieldElement } from '../../ui/controls/text-field.ts';

export interface EntryValues {
  text: string;
  isPrivate: boolean;
  /** Whether the comment is about the move, and not about the position after it. */
  forMove: boolean;
}

/** The form for writing a comment. While it is closed, a button to open it is in its place. */
export class CommentEntryForm {
  private readonly _buttons: Element;
  private readonly _panel: Element;
  private readonly _field: TextFieldElement;
  private readonly _private: CheckboxElement;
  private readonly _forMove: CheckboxElement;
  /** The button that had the focus before, such as "Reply to comment". A text field would open a phone's keyboard. */
  private _opener: HTMLElement | null | undefined;

  constructor(place: Element, allowPrivate: boolean, isReadOnly: boolean) {
    const tooltip = translate('Add new comment');
    fill(
      place,
      html`<div class="ov-comments-buttons${isReadOnly && ' ov-hidden'}">
        ${ButtonElement.create({ fabMini: true, iconName: 'add', tooltip }, 'ov-add-comment-button')}
      </div>
      <div class="ov-comment-entry-panel ov-hidden">
        ${CheckboxElement.create({ name: 'ov-comments-entry-private', label: translate('Private'), hide: !allowPrivate })}
        ${CheckboxElement.create({ name: 'ov-comments-entry-for-move', label: translate('For move') })}
        ${TextFieldElement.create({ fieldType: 'textarea', rows: 5, label: translate('Enter comment...') }, 'ov-comment-textfield')}
        ${ButtonElement.create({ label: translate('Submit'), raised: true }, 'ov-comment-submit-button')}
        ${ButtonElement.create({ label: translate('Cancel') }, 'ov-comment-cancel-button')}
      </div>`,
    );
    [this._buttons, this._panel] = [...place.children] as [Element, Element];
    [this._private, this._forMove] = [...place.querySelectorAll('ov-checkbox')] as [CheckboxElement, CheckboxElement];
    this._field = place.querySelector('text-field') as TextFieldElement;
  }

  /** Read from the controls themselves: a paste or dictation fires no keys. */
  values(): EntryValues {
    return { text: this._field.value ?? '', isPrivate: this._private.checked, forMove: this._forMove.checked };
  }

  open({ text, isPrivate, forMove }: EntryValues, offersForMove: boolean): void {
    this._buttons.classList.add('ov-hidden');
    this._panel.classList.remove('ov-hidden');
    this._field.value = text;
    this._private.checked = isPrivate;
    this._forMove.checked = forMove;
    this._forMove.classList.toggle('ov-hidden', !offersForMove);
  }

  /** Puts the cursor at the end of the text. */
  focus(): void {
    const { activeElement: focused } = document;
    if (!this._panel.contains(focused)) this._opener = focused?.closest<HTMLElement>('button, [role="button"]');
    const area = this._field.querySelector('textarea') as HTMLTextAreaElement;
    area.focus({ preventScroll: true });
    area.setSelectionRange(area.value.length, area.value.length);
    area.scrollTop = area.scrollHeight;
    this._panel.scrollIntoView({ block: 'nearest' });
  }

  close(): void {
    const hadFocus = this._panel.contains(document.activeElement);
    this._panel.classList.add('ov-hidden');
    this._buttons.classList.remove('ov-hidden');
    this._field.value = '';
    const places = [this._buttons.querySelector('button'), this._opener];
    if (hadFocus) for (const place of places) place?.focus({ preventScroll: true });
  }
}

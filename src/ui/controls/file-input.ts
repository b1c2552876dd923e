import './file-input.css';
import './icon.ts';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import type { PropertyValues } from '../../foundation/component/properties.ts';
import { translateSub } from '../../foundation/i18n/translate.ts';
import { fill, html, plainText, trusted } from '../../foundation/markup.ts';
import { decodeText } from '../../foundation/util/decode-text.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { snackbar } from '../notices/snackbar.ts';
import { markup, spokenName } from './control-parts.ts';
import { namedProperties } from './input-parts.ts';

const properties = {
  ...namedProperties,
  label: markup,
  /** The kinds of file that the chooser offers, such as ".pgn". */
  accept: { type: String },
  elevation: { type: Number },
  width: { type: String },
};

interface FileInputConfig extends Partial<PropertyValues<typeof properties>> {
  title?: string;
}

/**
 * A button that lets the user choose files. It fires "file-uploaded" with their texts as `content`, each followed by a
 * line feed. Preventing its click keeps the chooser closed.
 */
export class FileInputElement extends ComponentBase<FileInputConfig> {
  static override componentName = 'file-input';
  static override properties = properties;
  static override classes = 'ov-file-input image_input_button';

  constructor() {
    super();
    this.addEventListener('change', ({ target }) => void this._chosen(target as HTMLInputElement), {
      signal: this._life.signal,
    });
    // The element itself is the button for keyboard and screen reader: a label can't be one.
    this.addEventListener('click', ({ target }) => target === this && this.querySelector('label')?.click());
  }

  async render({ label = '', title, accept }: FileInputConfig): Promise<void> {
    const id = uniqueId();
    const text = plainText(label);
    fill(
      this,
      html`<label for="${id}" class="ov-text-button ov-text-button--raised">${trusted(label)}<ov-icon name="file_upload"></ov-icon></label>
        <input type="file" id="${id}" class="ov-hidden" name="files" accept="${accept}" multiple>`,
    );
    this.setAttribute('role', 'button');
    this.tabIndex = 0;
    if (!title && !text) return;
    this.setAttribute('aria-label', title ? spokenName(text, title) : text);
    this.setAttribute('data-tooltip', '');
  }

  private async _chosen(input: HTMLInputElement): Promise<void> {
    const files = [...(input.files ?? [])];
    if (files.length === 0) return;
    input.value = ''; // otherwise choosing the same file again would fire no event
    const texts = await Promise.all(files.map((file) => file.arrayBuffer().then(decodeText, () => undefined)));
    if (this._life.signal.aborted) return;
    const unreadable = files[texts.indexOf(undefined)];
    if (unreadable) {
      const notice = translateSub('Could not read the file {FILE_NAME}', { FILE_NAME: unreadable.name });
      snackbar.showLongToast(notice);
      return;
    }
    const detail = { content: texts.map((text) => `${text}\n`).join('') };
    this.dispatchEvent(new CustomEvent('file-uploaded', { bubbles: true, cancelable: true, detail }));
  }
}

ComponentFactory.define(FileInputElement);

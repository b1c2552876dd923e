/*
 * Shows the tags of a game as a form of text fields, and lets the user add further ones. The form
 * itself holds the current values: getTags reads them from it, and setFromTags replaces all its
 * fields. Adding a tag combines the two, so what was typed before survives. Rendering has to come
 * first, since both need the form element.
 */
import { PgnGame } from '../../../chess/pgn/pgn-game.ts';
import { EventComponent } from '../../../foundation/component/event-element.ts';
import { ComponentFactory } from '../../../foundation/component/factory.ts';
import { translate } from '../../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../../foundation/input/delegator.ts';
import { listen } from '../../../foundation/lifetime.ts';
import { fill, html } from '../../../foundation/markup.ts';
import { ButtonElement } from '../../../ui/controls/button.ts';
import { Form } from '../../../ui/form/form.ts';
import { DialogElement } from '../../../ui/notices/dialog.ts';

/** The tags of a game by their names. */
export type Tags = Record<string, string>;

const INPUT = 'ov-new-tag-name-input';

/** A form for the tags of one game. */
export class TagEditor extends EventComponent<{ tagsChanged: object }, { tags?: Tags }> {
  static override componentName = 'tag-editor';

  constructor() {
    super();
    // Delegating from the editor itself lets this be set up before render has drawn the button.
    new EventDelegator(this._life.signal).delegate(this, 'tap', '.ov-create-new-game-tag', () => this._askForTag());
  }

  async render({ tags }: { tags?: Tags }): Promise<void> {
    const button = ButtonElement.create(
      { label: translate('New Tag'), raised: true, accent: true },
      'ov-create-new-game-tag',
    );
    fill(this, html`${button}${Form.create({ children: [] })}`);
    // Listens on the form and not on its fields, because setFromTags replaces the fields.
    listen(this._form, 'inputChange', (change) => this.fire('tagsChanged', change), this._life.signal);
    this.setFromTags(tags);
  }

  private get _form(): Form {
    return this.querySelector('ov-form') as Form;
  }

  /** Shows these tags after the seven that every game has. */
  setFromTags(tags: Tags = {}): void {
    // The defaults fix the order, and the given tags override their values. With White and
    // WhiteElo given, White keeps its fifth place and WhiteElo comes eighth.
    const all = { ...Object.fromEntries(PgnGame.defaultTags), ...tags };
    const children = Object.entries(all).map(([name, value]) => ({
      type: 'TextField',
      name,
      label: name,
      value,
      compact: true,
    }));
    this._form.setupFromJSON({ children });
  }

  setFromPgnGame({ tags }: PgnGame): void {
    this.setFromTags(Object.fromEntries(tags));
  }

  /** The current tags, without those that were emptied. */
  getTags(): Tags {
    return this._form.getFormJSON() as Tags;
  }

  private _askForTag(): void {
    DialogElement.showTextInput({
      title: translate('Create PGN tag'),
      inputLabel: translate('New tag name'),
      inputName: INPUT,
      okCallback: (dialog) => {
        // An empty name adds nothing.
        const name = dialog.getFormJSON()[INPUT];
        if (name) this._add(String(name));
      },
    });
  }

  /** Adds a tag, and selects its value, so that the user can type another one. */
  private _add(name: string): void {
    this.setFromTags({ ...this.getTags(), [name]: '?' });
    // The name is free text, and a quotation mark in it would otherwise end the selector early.
    const input = this.querySelector<HTMLInputElement>(`input[name="${CSS.escape(name)}"]`);
    input?.focus();
    input?.select();
  }
}

ComponentFactory.define(TagEditor);

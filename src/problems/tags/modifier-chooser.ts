/*
 * An element that first shows a loading text, then asks for the modifiers and puts a multi-select
 * form in its place. One reply fills both the form and the map of names, so that the ids read from
 * the form can be turned back into names. Until then there is no form, and both getters return
 * empty lists.
 */
import { compareTexts } from '../../foundation/i18n/collation.ts';
import '../../ui/form/form.ts';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { Form } from '../../ui/form/form.ts';
import { type TagModifierRecord, tagMessages } from './tag-messages.ts';

const log = new Logger('tags');
const NAME = 'modifier_ids';

/** Lets the user choose modifiers, which make a motif more exact. */
export class TagModifierChooser extends ComponentBase {
  static override componentName = 'tag-modifier-chooser';
  /** The translated names, by the ids as a form writes them. */
  private _names = new Map<string, string>();

  async render(): Promise<void> {
    fill(this, html`${translate('Loading...')}`);
  }

  override firstUpdated(): void {
    // A reply that comes after the element's life has ended is dropped, so that no form is built
    // in it.
    ask(WebSocketClient.init(), tagMessages, 'get-modifiers-list', {}).then(
      ({ modifiers }) => this._life.signal.aborted || this.setFromModifierData(modifiers),
      (error) => log.warn(error, 'got no modifiers'),
    );
  }

  setFromModifierData(modifiers: TagModifierRecord[]): void {
    // Modifiers with the same parent stand together, in the order of their translated names. This
    // is why the names are translated before the sort.
    const sorted = modifiers
      .map(({ modifier_id: id, modifier_name, modifier_parent_id: parent }) => ({
        id: String(id),
        name: translate(modifier_name),
        parent,
      }))
      .sort((a, b) => a.parent - b.parent || compareTexts(a.name, b.name));
    this._names = new Map(sorted.map(({ id, name }) => [id, name]));
    const choices = sorted.map(({ id, name }) => ({ label: html`${name}`, value: id }));
    const input = {
      type: 'MultiSelect',
      name: NAME,
      classes: 'ov-modifier-chooser',
      label: translate('Modifiers'),
      choices,
    };
    fill(this, Form.create({ children: [input] }));
  }

  /** The chosen ids, as a form writes them. */
  getModifierIds(): string[] {
    // The value may be missing, single or a list. Wrapping and flattening makes a list of each:
    // '4' becomes ['4'], and ['4', '7'] stays as it is.
    const chosen = this.querySelector<Form>('ov-form')?.getFormJSON()[NAME] ?? [];
    return [chosen].flat().map(String);
  }

  getModifierNames(): string[] {
    // Keeps the order and the length of the ids, so both lists match by index; an id without a
    // name gives an empty text.
    return this.getModifierIds().map((id) => this._names.get(id) ?? '');
  }
}

ComponentFactory.define(TagModifierChooser);

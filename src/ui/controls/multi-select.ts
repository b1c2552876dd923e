import './multi-select.css';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import type { PropertyValues } from '../../foundation/component/properties.ts';
import { fill, html, type Markup, type MarkupText, trusted } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { MultiList } from '../kit/kit.ts';
import { drawCheckbox } from './checkbox.ts';
import { announceChange, namedProperties } from './control-parts.ts';

interface Choice {
  label?: MarkupText;
  value?: string | number;
  selected?: boolean;
}

const properties = {
  ...namedProperties,
  /** Only screen readers tell it. */
  label: { type: String },
  choices: { type: Array, default: [] as Choice[] },
  /** The positions of the checked entries. */
  selectedIndex: { type: Array, toComponent: true, default: [] as number[] },
  compact: { type: Boolean },
};
type MultiSelectConfig = Partial<PropertyValues<typeof properties>>;

export interface MultiSelectElement extends PropertyValues<typeof properties> {}

/** An open list of checkboxes of one name. It fires "action" whenever the user has changed what is checked. */
export class MultiSelectElement extends ComponentBase<MultiSelectConfig> {
  static override componentName = 'multi-select';
  static override properties = properties;
  declare protected _component: MultiList | undefined;
  private _silent = false;

  async render(conf: MultiSelectConfig): Promise<void> {
    fill(
      this,
      html`<ul class="mdc-list" role="listbox" aria-multiselectable="true" aria-label="${conf.label}">${entries(conf)}</ul>`,
    );
    this.classList.toggle('ov-select-compact', Boolean(conf.compact));
    this._component = this.keep(new MultiList(this.firstElementChild as Element));
    // Not the kit's "action": that misses the keys which check several entries at once.
    this._component.listen('MDCList:selectionChange', () => this._changed());
  }

  /** Replaces the entries without an event. */
  setChoices(choices: Choice[]): void {
    this.choices = choices;
    if (!this._component) return;
    fill(this._component.root, entries(this));
    this._component.layout();
  }

  /** What the user does next fires no event. */
  supressNextChangeEvent(): void {
    this._silent = true;
  }

  /** There is no line to show a text in. */
  setHelperText(_text: string, _valid = false): void {}

  private _changed(): void {
    const { selectedIndex, name } = this;
    if (this._silent) this._silent = false;
    else announceChange(this, { value: undefined, selectedIndex, name, type: 'select' }, 'action');
  }
}

function entries({ name, choices = [] }: MultiSelectConfig): Markup {
  return html`${choices.map(({ label, value, selected }, index) => {
    const id = uniqueId();
    const box = html`<input type="checkbox" class="mdc-checkbox__native-control" id="${id}" name="${name}" value="${value}" aria-labelledby="${id}-label" ${selected && 'checked'}>`;
    // The entry takes the tap and the focus, also over its box. A label element would pass the tap on a second time.
    return html`<li class="mdc-list-item" role="option" data-value="${value}" tabindex="${index === 0 ? 0 : -1}">
      <div class="mdc-checkbox" inert>${drawCheckbox(box)}</div><span id="${id}-label">${trusted(label)}</span></li>`;
  })}`;
}

ComponentFactory.define(MultiSelectElement);

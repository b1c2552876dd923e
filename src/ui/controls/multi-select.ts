import './multi-select.css';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import type { PropertyValues } from '../../foundation/component/properties.ts';
import { keyName } from '../../foundation/input/key-names.ts';
import { fill, html, type Markup, type MarkupText, trusted } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { announceChange } from './control-parts.ts';
import { namedProperties } from './input-parts.ts';
import { entryByKey, isPress } from './list-keys.ts';
import './tick-control.css';

interface Choice {
  label?: MarkupText;
  value?: string | number;
  selected?: boolean;
}

const properties = {
  ...namedProperties,
  /** Only for screen readers. */
  label: { type: String },
  choices: { type: Array, default: [] as Choice[] },
  compact: { type: Boolean },
};
type MultiSelectConfig = Partial<PropertyValues<typeof properties>>;

export interface MultiSelectElement extends PropertyValues<typeof properties> {}

/** An open list of checkboxes of one name. It fires "action" whenever the user has changed what is checked. */
export class MultiSelectElement extends ComponentBase<MultiSelectConfig> {
  static override componentName = 'multi-select';
  static override properties = properties;
  private _silent = false;
  /** The entry that was pressed last, where a range begins. */
  private _pressed = 0;

  constructor() {
    super();
    const { signal } = this._life;
    this.addEventListener('click', (click) => this._press(click), { signal });
    this.addEventListener('keydown', (key) => this._keyPressed(key), { signal });
    this.addEventListener('change', () => this._changed(), { signal });
  }

  /** The positions of the checked entries. */
  get selectedIndex(): number[] {
    return this._boxes().flatMap(({ checked }, index) => (checked ? [index] : []));
  }

  set selectedIndex(indexes: number[]) {
    for (const [index, box] of this._boxes().entries()) box.checked = indexes.includes(index);
    this._tellStates();
  }

  async render(conf: MultiSelectConfig): Promise<void> {
    fill(this, html`<ul role="listbox" aria-multiselectable="true" aria-label="${conf.label}"></ul>`);
    this.classList.toggle('ov-select-compact', Boolean(conf.compact));
    this.setChoices(conf.choices ?? []);
  }

  /** Replaces the entries without an event. */
  setChoices(choices: Choice[]): void {
    this.choices = choices;
    this._pressed = 0;
    const list = this.querySelector('ul');
    if (list) fill(list, entries(choices, this.name));
    this._tellStates();
  }

  /** Suppresses the event of the user's next change. */
  supressNextChangeEvent(): void {
    this._silent = true;
  }

  /** Does nothing: there is no line to show a text in. */
  setHelperText(_text: string, _valid = false): void {}

  private _boxes(): HTMLInputElement[] {
    return [...this.querySelectorAll('input')];
  }

  /** Toggles an entry. With the Shift key, all entries from the last pressed one to this one get the same state. */
  private _press({ target, shiftKey }: MouseEvent | KeyboardEvent): void {
    const box = (target as Element).closest('li')?.querySelector('input');
    if (!box || target === box) return; // a box toggles itself
    const boxes = this._boxes();
    const place = boxes.indexOf(box);
    const start = shiftKey ? this._pressed : place;
    const range = boxes.slice(Math.min(start, place), Math.max(start, place) + 1);
    for (const other of range) if (other !== box) other.checked = !box.checked;
    this._pressed = place;
    box.click();
  }

  private _keyPressed(event: KeyboardEvent): void {
    const entries = [...this.querySelectorAll('li')];
    const isAll = keyName(event) === 'a' && (event.ctrlKey || event.metaKey);
    const next = entryByKey(event, entries);
    if (isPress(event)) this._press(event);
    else if (isAll) {
      const isFull = this.selectedIndex.length === entries.length;
      this.selectedIndex = isFull ? [] : [...entries.keys()];
      this._changed();
    } else if (next) next.focus();
    else return;
    event.preventDefault();
  }

  private _changed(): void {
    this._tellStates();
    const { selectedIndex, name } = this;
    if (this._silent) this._silent = false;
    else announceChange(this, { value: undefined, selectedIndex, name, type: 'select' }, 'action');
  }

  /** Copies the states of the boxes to their entries, because screen readers read only these. */
  private _tellStates(): void {
    for (const box of this._boxes()) {
      box.parentElement?.setAttribute('aria-selected', String(box.checked));
      box.parentElement?.setAttribute('aria-checked', String(box.checked));
    }
  }
}

function entries(choices: Choice[], name: string | undefined): Markup {
  return html`${choices.map(({ label, value, selected }, index) => {
    const id = uniqueId();
    // The entry takes the tap and the focus, also over its box. A label element would pass the tap on a second time.
    return html`<li role="option" data-value="${value}" tabindex="${index === 0 ? 0 : -1}">
      <input inert tabindex="-1" type="checkbox" id="${id}" name="${name}" value="${value}" aria-labelledby="${id}-label" ${selected && 'checked'}>
      <span id="${id}-label">${trusted(label)}</span></li>`;
  })}`;
}

ComponentFactory.define(MultiSelectElement);

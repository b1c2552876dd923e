import { MDCList } from '@material/list';

/**
 * A list whose entries hold checkboxes, which alone say what is selected. @material/list 14.0.0 finds no checked entry
 * in a list box, and reports a selection made by code as a change of every checkbox.
 */
export class MultiList extends MDCList {
  override initialSyncWithDOM(): void {
    // The kit passes this flag the wrong way round: only a tap on the checkbox itself has already toggled it.
    const handleClick = this.foundation.handleClick.bind(this.foundation);
    this.foundation.handleClick = (index, toggled, event) => handleClick(index, !toggled, event);
    super.initialSyncWithDOM();
    this.listen('MDCList:selectionChange', () => this._followBoxes());
  }

  override layout(): void {
    super.layout();
    this._followBoxes();
  }

  override get selectedIndex(): number[] {
    return this.listElements.flatMap((entry, index) => (boxOf(entry).checked ? [index] : []));
  }

  override set selectedIndex(indexes: number[]) {
    for (const [index, entry] of this.listElements.entries()) boxOf(entry).checked = indexes.includes(index);
    this._followBoxes();
  }

  private _followBoxes(): void {
    Reflect.set(this.foundation, 'selectedIndex', this.selectedIndex);
    for (const entry of this.listElements) {
      const { checked } = boxOf(entry);
      entry.classList.toggle('mdc-list-item--selected', checked);
      entry.setAttribute('aria-selected', String(checked));
      entry.setAttribute('aria-checked', String(checked));
    }
  }
}

function boxOf(entry: Element): HTMLInputElement {
  return entry.querySelector('input') as HTMLInputElement;
}

import { itemsIn, readItems, rowOf } from './list.ts';
import type { Medium, Row } from './store.ts';

interface Part {
  content: object;
  /** Returns the rows that are in memory. */
  rows(): Row[];
}

/**
 * The parts to which `Store.takeOver` adds. They begin with their last row. They are plain objects, because noting each
 * change and how to undo it would take longer.
 */
export class Filling {
  private readonly _medium: Medium;
  private readonly _parts = new Map<string, Part>();

  constructor(medium: Medium) {
    this._medium = medium;
  }

  records(name: string): object {
    return this._part(name, (last) => {
      const records: Record<string, unknown> = Object.setPrototypeOf(Object.fromEntries(last), null);
      const rows = () => Object.keys(records).map((key): Row => [name, key, JSON.stringify(records[key])]);
      return { content: records, rows };
    });
  }

  /** A list that has nothing but `push`. */
  list(name: string): object {
    return this._part(name, (last) => {
      const { items, lastRow } = readItems(last);
      let { length } = items;
      let row = rowOf(length, lastRow);
      let texts = itemsIn(items, row).map((item) => JSON.stringify(item));
      const rows = (): Row[] => (texts.length > 0 ? [[name, row, `[${texts}]`]] : []);
      const push = (item: unknown) => {
        texts.push(JSON.stringify(item));
        const next = rowOf(++length, lastRow);
        if (next === row) return length;
        this._medium.write(rows());
        [row, texts] = [next, []];
        return length;
      };
      return { content: { push }, rows };
    });
  }

  /** Writes all parts, and forgets them. */
  write(): void {
    for (const { rows } of this._parts.values()) this._medium.write(rows());
    this._parts.clear();
  }

  private _part(name: string, make: (last: [key: string, value: unknown][]) => Part): object {
    let part = this._parts.get(name);
    if (!part) {
      part = make(Array.from(this._medium.read(name, true), ([key, value]) => [key, value]));
      this._parts.set(name, part);
    }
    return part.content;
  }
}

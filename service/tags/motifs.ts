import type { Motif } from '../../src/problems/motifs/motif.ts';
import { POSITIONAL_MOTIFS } from '../../src/problems/motifs/positional-motifs.ts';
import { TACTICAL_MOTIFS } from '../../src/problems/motifs/tactical-motifs.ts';
import type { TagRecord, TagTreeNode } from '../../src/problems/tags/tag-messages.ts';
import type { List } from '../storage/list.ts';
import type { Store } from '../storage/store.ts';

/** A motif that can be tagged. */
export interface Category {
  id: number;
  name: string;
  /** Its place in the tree. */
  node: number;
  parent: Folder | undefined;
}

/** A place in the tree. It holds a motif, or only groups others. */
type Folder = Omit<Category, 'id'> & { id?: number };

/** Motifs without an id in the tables get one from here on. */
const FIRST_OWN_ID = 5000;

/** The motifs that everybody can tag: tactical ones have the type 0, positional ones 1. */
export class Motifs {
  /** The folders of both types. */
  readonly trees: readonly TagTreeNode[][];
  private readonly _byId = new Map<number, Category>();
  private readonly _byName = new Map<string, Category>();
  private readonly _known: List<string>;
  private _lastNode = 0;

  constructor(store: Store) {
    // Remembers these motifs, so that each keeps its id when the tables change.
    this._known = store.list('motifs-known');
    this.trees = [TACTICAL_MOTIFS, POSITIONAL_MOTIFS].map((folders) =>
      this._nodes(folders.map((folder) => ({ ...folder, isGroup: true }))),
    );
  }

  find(id: unknown): Category | undefined {
    return this._byId.get(Number(id));
  }

  named(name: string): Category | undefined {
    return this._byName.get(name);
  }

  private _nodes(motifs: readonly Motif[], parent?: Folder): TagTreeNode[] {
    return motifs.filter(({ isDisabled }) => !isDisabled).map((motif) => this._node(motif, parent));
  }

  private _node(motif: Motif, parent: Folder | undefined): TagTreeNode {
    const { name, isGroup, children = [] } = motif;
    const id = isGroup ? undefined : (motif.id ?? this._ownId(name));
    const place = { id, name, parent, node: ++this._lastNode };
    if (id !== undefined) {
      const category = { ...place, id };
      this._byId.set(id, category);
      if (!this._byName.has(name)) this._byName.set(name, category);
    }
    return {
      id: `motif-${place.node}`,
      label: name,
      ...(id !== undefined && { category_id: id }),
      children: this._nodes(children, place),
    };
  }

  private _ownId(name: string): number {
    const place = this._known.indexOf(name);
    return FIRST_OWN_ID + (place < 0 ? this._known.push(name) - 1 : place);
  }
}

/** The places in the tree of a motif, and of those above it. */
export function placesOf(category: Category): TagRecord['parent_array'] {
  const places = [];
  for (let place: Folder | undefined = category; place; place = place.parent) {
    const { id, node, parent } = place;
    if (id !== undefined) places.push({ group_id: node, category_id: id, parent_id: parent?.node ?? 0 });
  }
  return places;
}

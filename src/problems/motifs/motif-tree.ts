import { compareTexts } from '../../foundation/i18n/collation.ts';
import type { MotifDescription } from './motif-description.ts';

interface Folder {
  name: string;
  /** The table of contents leaves it out, with all below it. */
  isDisabled?: boolean;
}

/** A folder of the explorer, or a motif, with what is filed under it. */
export interface MotifBranch extends Folder {
  /** Undefined for a folder. */
  motif?: MotifDescription;
  children: MotifBranch[];
}

/**
 * Puts each motif below the folder or the motif that it names, and sorts every level by name. Motifs without such a
 * place come last, in a folder of their own.
 */
export function buildMotifTree(folders: readonly Folder[], motifs: readonly MotifDescription[]): MotifBranch[] {
  const tree = folders.map((folder): MotifBranch => ({ ...folder, children: [] }));
  const branches = motifs.map((motif): MotifBranch => ({ name: motif.tag_name, motif, children: [] }));
  const places = new Map([...branches, ...tree].map((branch) => [branch.name, branch]));
  const unplaced: MotifBranch[] = [];
  for (const branch of branches) {
    const parent = places.get(branch.motif?.folderNames?.[0] ?? '');
    (parent?.children ?? unplaced).push(branch);
  }
  if (unplaced.length === 0) return sorted(tree);
  return [...sorted(tree), { name: 'Unclassified', children: sorted(unplaced) }];
}

function sorted(branches: readonly MotifBranch[]): MotifBranch[] {
  return branches
    .map((branch) => ({ ...branch, children: sorted(branch.children) }))
    .sort((a, b) => compareTexts(a.name, b.name));
}

/*
 * Checks how a flat list of motifs becomes a tree, comparing only an outline of the names.
 */
import { expect, test } from 'vitest';
import { buildMotifTree, type MotifBranch } from './motif-tree.ts';

/**
 * Without a folder the key `folderNames` is missing altogether, as in a motif that has no place.
 */
const motif = (tag_name: string, ...folders: string[]) => ({
  tag_name,
  category_id: -1,
  description: '',
  examples: [],
  ...(folders[0] && { folderNames: [folders[0]] as const }),
});
/**
 * A branch with children becomes a pair of name and list, a leaf just its name.
 */
const outline = (branches: MotifBranch[]): unknown =>
  branches.map(({ name, children }) => (children.length > 0 ? [name, outline(children)] : name));

test('motifs stand below their folder or motif, in the order of names, and those without a place come last', () => {
  const folders = [{ name: 'Mates' }, { name: 'Attacks' }];
  const motifs = [
    motif('Fork', 'Attacks'),
    motif('Royal fork', 'Fork'),
    motif('Écart', 'Attacks'),
    motif('Family fork', 'Fork'),
    motif('Stray', 'Lost folder'),
    motif('Alone'),
  ];
  // "Écart" stands before "Fork", although plain comparison of character codes would put it last.
  expect(outline(buildMotifTree(folders, motifs))).toEqual([
    ['Attacks', ['Écart', ['Fork', ['Family fork', 'Royal fork']]]],
    'Mates',
    ['Unclassified', ['Alone', 'Stray']],
  ]);
  // Without stray motifs there is no "Unclassified" branch, while an empty folder stays.
  expect(buildMotifTree([{ name: 'Mates' }], [])).toEqual([{ name: 'Mates', children: [] }]);
});

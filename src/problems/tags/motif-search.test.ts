import { expect, test } from 'vitest';
import { motifsOf, searchMotifs, toMotifNode } from './motif-search.ts';

const leaf = (id: number, label: string) => ({ id: `n${id}`, label, category_id: id });
const TREE = toMotifNode({
  id: 'root',
  label: '',
  children: [
    {
      id: 'folder',
      label: 'Other',
      children: [leaf(3, 'X-Ray'), { ...leaf(0, 'Pin'), children: [leaf(4, 'Cross-pin')] }],
    },
    leaf(0, 'Pin'),
    leaf(9, '<b>Own'),
  ],
});

test('a tree is put into alphabetical order, with its labels as text', () => {
  expect(TREE.children.map(({ label, tag }) => [String(label), tag?.category_id])).toEqual([
    ['&lt;b&gt;Own', 9],
    ['Other', undefined],
    ['Pin', 0],
  ]);
});

test.each([
  ['PIN', ['Pin', 'Cross-pin']],
  ['r', ['Cross-pin', 'X-Ray']],
  ['other', []],
])('a search for %s finds each motif once, those that begin with it first', (text, names) => {
  expect(searchMotifs(motifsOf(TREE), text).map(({ name }) => name)).toEqual(names);
});

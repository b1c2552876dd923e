/*
 * Checks the order, the matching and the language rules of the motif search, on a small tree with
 * one motif in two places and a folder that no search may find.
 */
import { expect, onTestFinished, test } from 'vitest';
import { setDateLocale } from '../../foundation/i18n/date-locale.ts';
import { motifsOf, searchMotifs, toMotifNode } from './motif-search.ts';

const leaf = (id: number, label: string) => ({ id: `n${id}`, label, category_id: id });
/**
 * "Pin" has the id 0, so a plain truth test of the id would turn it into a folder.
 */
const TREE = toMotifNode({
  id: 'root',
  label: '',
  children: [
    {
      id: 'folder',
      label: 'Other',
      children: [
        leaf(7, "Anastasia's Mate"),
        leaf(3, 'X-Ray'),
        { ...leaf(0, 'Pin'), children: [leaf(4, 'Cross-pin')] },
      ],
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

// Without the hyphen, "X-Ray" is "xray": "r" is at place 1 there and in "crosspin", so neither
// comes first by its beginning, and the alphabetical order stays.
test.each([
  ['PIN', ['Pin', 'Cross-pin']],
  ['r', ['Cross-pin', 'X-Ray']],
  ['x ray', ['X-Ray']],
  ['Anästasia’s', ["Anastasia's Mate"]],
  ['other', []],
])('a search for %s finds each motif once, those that begin with it first', (text, names) => {
  expect(searchMotifs(motifsOf(TREE), text).map(({ name }) => name)).toEqual(names);
});

test('a search follows the small letters of the language', () => {
  setDateLocale('tr');
  // Puts the shared locale back even if the expectation fails.
  onTestFinished(() => setDateLocale('en'));
  const motifs = ['İkili saldırı', 'Işın'].map((name, id) => ({ name, tag: { category_id: id, tag_name: name } }));
  expect(['iki', 'ışı'].map((text) => searchMotifs(motifs, text).map(({ name }) => name))).toEqual([
    ['İkili saldırı'],
    ['Işın'],
  ]);
});

/*
 * Measures how long the tree takes to replace its content by a large repertoire and lay it out,
 * once closed and once with the path to its last move opened.
 */
import { bench, describe } from 'vitest';
import '../../styles/app.css';
import type { TreeNode } from './tree-node.ts';
import { TreeView } from './tree-view.ts';

/** A repertoire of 21,844 moves: four of the opponent in each position, and one answer to each of them. */
function replies(id: string, depth: number): TreeNode[] {
  return ['a', 'b', 'c', 'd'].slice(0, depth === 6 ? 2 : 4).map((move) => {
    const answer = { id: `${id}${move}!`, label: '9.Nf3', children: depth > 0 ? replies(id + move, depth - 1) : [] };
    return { id: id + move, label: '8...Nc6', children: [answer] };
  });
}

const tree = new TreeView();
for (const name of ['progressive-render', 'collapse-single-children']) tree.toggleAttribute(name);
document.body.replaceChildren(tree);

describe('a tree of 20,000 nodes, laid out', () => {
  // Each benchmark has nodes of its own, since marking a move writes `open` into the branches
  // above it.
  const [closed, opened] = [0, 1].map(() => ({ id: '', children: replies('', 6) })) as [TreeNode, TreeNode];
  bench('shown', () => {
    tree.setup(closed);
    // Asking for the box forces the layout within the measured time.
    tree.getBoundingClientRect();
  });
  bench('shown, and opened down to its last move', () => {
    tree.setup(opened);
    tree.markSelected('bdddddd!');
    tree.getBoundingClientRect();
  });
});

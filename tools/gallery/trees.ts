/*
 * Shows three trees in the gallery: opening lines, motifs and a large numbered one. The opening
 * lines are merged into one tree, where the id of a node spells the whole path to it. From ids
 * alone the code can recognise a move that exists already, number it and find its parent. Edits
 * from the context menu change the nodes first and then tell the tree element.
 */
import { html } from '../../src/foundation/markup.ts';
import { snackbar } from '../../src/ui/notices/snackbar.ts';
import type { TreeNode } from '../../src/ui/tree/tree-node.ts';
import '../../src/ui/tree/tree-view.ts';
import type { TreeView } from '../../src/ui/tree/tree-view.ts';
import { addSection } from './section.ts';

type Tree = TreeView<TreeNode, 'add' | 'delete' | 'closeChildren' | 'closeAtLevel'>;

const LINES = [
  'e4 e5 Nf3 Nc6 Bb5 a6 Ba4 Nf6 O-O Be7 Re1 b5 Bb3 d6 c3 O-O h3',
  'e4 e5 Nf3 Nc6 Bb5 a6 Ba4 Nf6 O-O Nxe4 d4 b5 Bb3 d5',
  'e4 e5 Nf3 Nc6 Bb5 Nf6 O-O Nxe4 d4 Nd6',
  'e4 e5 Nf3 d6 d4',
  'e4 c5 Nf3 d6 d4 cxd4 Nxd4 Nf6 Nc3 a6 Be3',
  'e4 c5 Nf3 d6 d4 cxd4 Nxd4 Nf6 Nc3 g6 Be3',
  'e4 c5 Nf3 Nc6 Bb5',
  'e4 e6 d4 d5 Nc3',
  'd4 d5 c4',
];

/** A move's id is the line that leads to it. */
function addMove(parent: TreeNode, san: string): TreeNode {
  const id = `${parent.id} ${san}`;
  // Counts the spaces in the id, one for each move, so ' e4 e5 Nf3' gives 3. Odd plies are
  // White's: ply 3 shows '2.'. Ply 4 shows '2...' if it comes first in a list, and otherwise no
  // number.
  const ply = id.split(' ').length - 1;
  const number = (isFirst = false) => (ply % 2 ? `${(ply + 1) / 2}.` : isFirst ? `${ply / 2}...` : '');
  const node: TreeNode = { id, getLabel: (place) => html`${number(place?.firstInList)}${san}` };
  parent.children = [...(parent.children ?? []), node];
  return node;
}

function repertoire(): TreeNode {
  const root: TreeNode = { id: '' };
  // Goes down to a child that exists and adds one that does not, so lines share their common
  // start. 'e4 e5 Nf3 d6 d4' finds its first three moves in place and adds two.
  const follow = (node: TreeNode, san: string) =>
    node.children?.find(({ id }) => id === `${node.id} ${san}`) ?? addMove(node, san);
  for (const line of LINES) line.split(' ').reduce(follow, root);
  return root;
}

/**
 * The label serves as the id too, so labels have to differ within a tree. A plain string becomes a
 * leaf.
 */
const folder = (label: string, children: (string | TreeNode)[], open = false): TreeNode => ({
  id: label,
  label,
  open,
  children: children.map((child) => (typeof child === 'string' ? { id: child, label: child } : child)),
});

const motifs = folder('', [
  folder('Mates', ['Back rank', folder('With a knight', ['Smothered', 'Arabian']), 'Two bishops'], true),
  folder('Winning material', ['Fork', 'Pin', 'Skewer']),
  'Removing the defender of a piece that is already attacked twice',
]);

/**
 * The first width is the number of children here, and the rest go one level down. An empty list
 * gives a leaf and ends the recursion. Widths [2, 3] make 1 + 2 + 6 = 9 nodes.
 */
function numbered(id: string, widths: number[]): TreeNode {
  const [width = 0, ...rest] = widths;
  return {
    id,
    label: `Line ${id}`,
    children: Array.from({ length: width }, (_, i) => numbered(`${id}.${i + 1}`, rest)),
  };
}

/** Shows a repertoire that can be edited by a long press, a tree to choose from, and one of 22,000 nodes. */
export function show(page: Element): void {
  const add = (title: string, markup: ReturnType<typeof html>, root: TreeNode) => {
    // The cast relies on the tree element being the last child of its section.
    const tree = addSection(page, title, markup).lastElementChild as Tree;
    tree.setup(root);
    return tree;
  };
  const root = repertoire();
  const moves = add(
    'Repertoire',
    html`<ov-tree collapse-single-children progressive-render label-clicks-expand="false" selection-highlighting="true"></ov-tree>`,
    root,
  );
  offerEditing(moves, root);
  // The leading space is part of the id, since addMove puts one before each move.
  moves.markSelected(' e4 e5 Nf3 Nc6 Bb5 a6 Ba4');
  const chooser = add('Motifs', html`<ov-tree selection-highlighting="true"></ov-tree>`, motifs);
  chooser.on('leafSelected', ({ id }) => snackbar.showToast(id));
  add('Large tree', html`<ov-tree progressive-render></ov-tree>`, numbered('1', [4, 10, 10, 10, 5]));
}

function offerEditing(tree: Tree, root: TreeNode): void {
  tree.init({
    contextActions: [
      { name: 'add', label: 'Add a move', icon: 'add' },
      { name: 'delete', label: 'Delete from move', icon: 'delete' },
      { name: 'closeChildren', label: 'Close children', icon: 'format_indent_increase' },
      { name: 'closeAtLevel', label: 'Close at level', icon: 'list' },
    ],
  });
  tree.on('add', ({ id }) => {
    const parent = tree.getNodeFromId(id) as TreeNode;
    // The inner call runs first, so the parent holds the new node before the tree hears of it. A
    // leaf gets a5, a node with one child b5, and after h5 the letters start again.
    tree.addNode(addMove(parent, `${'abcdefgh'[(parent.children?.length ?? 0) % 8]}5`), id);
  });
  tree.on('delete', ({ id }) => {
    const node = tree.getNodeFromId(id) as TreeNode;
    // Cuts the last move off the id, so ' e4 e5' becomes ' e4'. If no node is found under the
    // shorter id, the root is taken as the parent.
    const parent = tree.getNodeFromId(id.replace(/ \S+$/, '')) ?? root;
    // addMove counts and extends this list, so the node has to leave it as well as the view.
    parent.children = parent.children?.filter((child) => child !== node);
    tree.removeNode(node);
  });
  tree.on('closeChildren', ({ id }) => tree.closeAllAtLevel(id));
  tree.on('closeAtLevel', ({ id }) => tree.closeAllAtLevel(id, false));
}

/*
 * Drives the tree in a real browser, with real clicks and keys, and compares what it draws with a
 * short text. `open` puts a tree with the given attributes and nodes on the page and hands out
 * helpers that work through its public methods. `outline` turns the drawn items into the text, and
 * `heard` collects the selection events in their order. The page is shared, so a tree is destroyed
 * when its test ends.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../styles/app.css';
import { fill, html, trusted } from '../../foundation/markup.ts';
import './tree-view.ts';
import type { TreeNode } from './tree-node.ts';
import type { TreeView } from './tree-view.ts';

/**
 * Turns on three things at once: rows shared by only children, drawing on demand, and the mark on
 * the selection, without which no `*` could appear in an outline.
 */
const CHAINS = 'collapse-single-children progressive-render selection-highlighting="true"';
const main = document.body.appendChild(document.createElement('main'));
const node = (id: string, ...children: TreeNode[]): TreeNode => ({ id, label: id, children });

/** The drawn items as text: + is closed, - open, * selected, and a list stands in brackets. */
function outline(list: Element | null): string {
  // Goes through an item's children in their order, so an open branch `a` with one leaf gives `-`,
  // then `a`, then `(b)`: `-a(b)`. An item without a checkbox has no sign at all.
  const part = (element: Element) => {
    if (element instanceof HTMLInputElement) return element.checked ? '-' : '+';
    if (element.localName === 'ul') return `(${outline(element)})`;
    return element.textContent + (element.matches('.ov-tree-selected') ? '*' : '');
  };
  return [...(list?.children ?? [])].map((item) => [...item.children].map(part).join('')).join(' ');
}

function open(attributes: string, ...children: TreeNode[]) {
  fill(main, html`<ov-tree ${trusted(attributes)}></ov-tree>`);
  // The second type argument makes `cut` an event that listeners can name; the other tests don't
  // use it.
  const tree = main.firstElementChild as TreeView<TreeNode, 'cut'>;
  const root = node('root', ...children);
  const heard: string[] = [];
  tree.setup(root);
  tree.on('leafSelected', ({ node }) => void heard.push(`leaf ${node.id}`));
  tree.on('branchSelected', ({ node }) => void heard.push(`branch ${node.id}`));
  onTestFinished(() => tree.destroy());
  const label = (id: string) => tree.getNodeDomFromId(id) as HTMLElement;
  // An id that the tree doesn't find stands for the root, as it does in `addNode`.
  const parent = (id: string) => tree.getNodeFromId(id) ?? root;
  return {
    tree,
    heard,
    label,
    shown: () => outline(tree.firstElementChild),
    tap: (id: string) => userEvent.click(label(id)),
    // Counts on the checkbox standing directly before the label, so it fits the first label of a
    // row.
    toggle: (id: string) => userEvent.click(label(id).previousElementSibling as Element),
    add(child: TreeNode, parentId: string) {
      // The owner links the child first and then tells the tree. A node without a `children` array
      // would get no link here.
      parent(parentId).children?.push(child);
      tree.addNode(child, parentId);
    },
    remove(child: TreeNode | undefined, parentId: string) {
      // Compares the nodes themselves, not their ids, so another node with the same id stays in
      // the list.
      parent(parentId).children = parent(parentId).children?.filter((other) => other !== child);
      tree.removeNode(child as TreeNode);
    },
  };
}

/**
 * Functions, because the tree writes `open` into nodes and the helpers change their children, so
 * each use needs new ones. `deep` forks at `a`, `b` and `c`, so no two of its nodes can share a
 * row.
 */
const deep = () => node('a', node('b', node('c', node('d'), node('e')), node('f')), node('g'));
/**
 * `a`, `b` and `c` follow each other as only children down to the fork, so with chains they make
 * the single row `abc`.
 */
const fork = () => node('a', node('b', node('c', node('d'), node('e'))));

// Without attributes even closed branches are drawn in full; with `progressive-render` the list
// below `+a` is missing until it opens. A chain that ends in a leaf has no sign, and an invisible
// child counts for nothing, so its parent looks like a leaf.
test.each([
  ['', deep(), '+a(+b(+c(d e) f) g)'],
  ['progressive-render', deep(), '+a'],
  ['progressive-render', { ...deep(), open: true }, '-a(+b g)'],
  [CHAINS, fork(), '-abc(d e)'],
  [CHAINS, node('a', node('b', node('c'))), 'abc'],
  [CHAINS, node('a', { ...deep(), invisibleNode: true }), 'a'],
  ['', { id: 'nameless' }, '??'],
])('with [%s] a tree is drawn as case %#', (attributes, top, expected) => {
  expect(open(attributes, top).shown()).toBe(expected);
});

test('a closed branch is drawn when it is opened, also under a new id', async () => {
  const { tree, shown, toggle, label } = open('progressive-render', deep());
  const id = 'it\'s "a"/b c';
  tree.renameNodeId('a', id);
  // The index knows `e` from the start, while its label is null until the branches above it have
  // been drawn.
  expect([tree.getNodeFromId('e')?.id, tree.getNodeDomFromId('e')]).toEqual(['e', null]);
  await toggle(id);
  expect([shown(), label(id).parentElement?.ariaExpanded]).toEqual(['-a(+b g)', 'true']);
  // `data-id` holds the id encoded, so quotes, slashes and spaces survive. Opening by the expander
  // leaves the node's own `open` unset, unlike `markSelected`.
  expect([decodeURIComponent(label(id).dataset.id ?? ''), tree.getNodeFromId(id)?.open]).toEqual([id, undefined]);
});

test('the chains of a large tree wait to be opened too', () => {
  // A thousand leaves make the tree large. The same fork in a small tree is drawn open at once, as
  // `-abc(d e)`.
  const many = Array.from({ length: 1000 }, (_, i) => node(String(i)));
  const { tree, shown } = open(CHAINS, fork(), node('z', ...many));
  expect(shown()).toBe('+abc +z');
  tree.markSelected('e');
  expect(shown()).toBe('-abc(d e*) +z');
});

test('marking opens the way to a node; an unknown id changes nothing, and the root selects nothing', () => {
  const { tree, shown, heard } = open(CHAINS, deep());
  tree.markSelected('c');
  tree.markSelected('nobody');
  expect([shown(), tree.getSelected()?.id, heard]).toEqual(['-a(-b(-c*(d e) f) g)', 'c', []]);
  // The marked branch `c` is opened too, not only those above it, and all three nodes keep that in
  // `open`.
  expect(['a', 'b', 'c'].map((id) => tree.getNodeFromId(id)?.open)).toEqual([true, true, true]);
  tree.markSelected('root');
  expect([shown(), tree.getSelected()]).toEqual(['-a(-b(-c(d e) f) g)', null]);
});

// The columns are the attribute, the outline after a tap on `a`, and the branch after its expander
// is used. By default the tap also opens `a`, so the expander then closes it; with the attribute
// the tap leaves it closed, so the expander opens it.
test.each([
  ['', '-a*(b)', '+a(b)'],
  ['label-clicks-expand="false"', '+a*(b)', '-a(b)'],
])('with [%s] the text of a branch selects it, and its expander does not', async (attribute, tapped, toggled) => {
  const { shown, tap, toggle, heard } = open(
    `selection-highlighting="true" ${attribute}`,
    node('a', node('b')),
    node('c'),
  );
  await tap('a');
  expect(shown()).toBe(`${tapped} c`);
  await tap('c');
  await toggle('a');
  expect([shown(), heard]).toEqual([`${toggled} c*`, ['branch a', 'leaf c']]);
});

// A second child ends a chain at its parent. When `x` joins `c` below `b`, the row `abc` splits
// into `ab` and a closed `c`. When it joins `b` below `a`, the rest still forms the chain `bc`,
// which stays open. Below `c`, already a fork, the row keeps its shape.
test.each([
  ['the root', '', node('a'), 'root', 'a x'],
  ['a leaf', '', node('a'), 'a', '-a(x)'],
  ['a branch', '', node('a', node('b')), 'a', '+a(b x)'],
  ['a leaf among chains', CHAINS, node('a'), 'a', 'ax'],
  ['the end of a chain', CHAINS, node('a', node('b')), 'b', 'abx'],
  ['the fork of a chain', CHAINS, fork(), 'c', '-abc(d e x)'],
  ['the middle of a chain', CHAINS, fork(), 'b', '-ab(+c x)'],
  ['the head of a chain', CHAINS, fork(), 'a', '-a(-bc(d e) x)'],
])('a node is added under %s', (_, attributes, top, parentId, expected) => {
  const { add, shown } = open(attributes, top);
  add(node('x'), parentId);
  expect(shown()).toBe(expected);
});

test('a second child changes the class of its branch', () => {
  const { add, label } = open('', node('a', node('b')));
  add(node('x'), 'a');
  expect(label('a').parentElement?.className).toBe('ov-tree-multi-child');
});

test('a node added below a branch that was never opened shows once, whoever links it', () => {
  const { tree, add, shown } = open('progressive-render', deep());
  add(node('x'), 'a');
  // Unlike `add`, this call doesn't put `y` into the children of `b` first. It must still appear
  // there once, after `c` and `f`.
  tree.addNode(node('y'), 'b');
  expect(shown()).toBe('+a');
  tree.markSelected('y');
  expect(shown()).toBe('-a(-b(+c f y) g x)');
});

test('a row that is drawn again keeps its selection and what was opened below it', async () => {
  const { add, shown, tap, toggle } = open(CHAINS, node('r', node('s', deep(), node('t'))));
  await toggle('a');
  await tap('g');
  add(node('x'), 's');
  expect(shown()).toBe('-rs(-a(+b g*) t x)');
});

test('a branch that has lost its last child offers nothing to open', () => {
  const { tree, remove, shown } = open('', node('a', node('b'), node('c')), node('z'));
  remove(tree.getNodeFromId('b'), 'a');
  expect(shown()).toBe('+a(c) z');
  remove(tree.getNodeFromId('c'), 'a');
  expect(shown()).toBe('a z');
});

test('a removed node takes its branch and the selection with it, but not a node that has the same id', () => {
  // Has the id of a node in the fork but is another object, and is invisible, so `z` is drawn as a
  // leaf.
  const twin = { ...node('d'), invisibleNode: true };
  const { tree, remove, shown } = open(CHAINS, fork(), node('z', twin));
  tree.markSelected('d');
  remove(twin, 'z');
  expect(shown()).toBe('-abc(d* e) z');
  remove(tree.getNodeFromId('c'), 'b');
  // `d` went with its parent `c`, so the selection is gone as well, and its id no longer leads to
  // any node.
  expect([shown(), tree.getSelected(), tree.getNodeFromId('d')]).toEqual(['ab z', null, undefined]);
  remove(tree.getNodeFromId('a'), 'root');
  expect(shown()).toBe('z');
});

test('a label is written for its place, also when it is written again', () => {
  let sign = '';
  const move = (id: string, ...children: TreeNode[]): TreeNode => ({
    id,
    children,
    // Both moves share one row, but only `a` is first in its list: it gets `1...` and `b` a space.
    // Changing `sign` alters nothing on the page until the labels are redrawn.
    getLabel: (place) => `${place?.firstInList ? '1...' : ' '}${id}${sign}`,
  });
  const { tree, shown } = open(CHAINS, move('a', move('b')));
  sign = '!';
  for (const id of ['a', 'b', 'nobody']) tree.redrawLabel(id);
  expect(shown()).toBe('1...a! b!');
});

test('the children of a node are closed, or all branches at the fork above it', () => {
  const { tree, shown } = open('progressive-render', deep());
  tree.closeAllAtLevel('a');
  tree.markSelected('d');
  tree.closeAllAtLevel('b');
  expect(shown()).toBe('-a(-b(+c(d e) f) g)');
  // `g` has no children; the nearest fork above it is `a`, so its child `b` closes. `c` was closed
  // before and stays drawn inside.
  tree.closeAllAtLevel('g', false);
  expect(shown()).toBe('-a(+b(+c(d e) f) g)');
});

test('the keyboard goes through rows and chains, opens, closes and chooses', async () => {
  const { tree, shown, heard } = open(`${CHAINS} label-clicks-expand="false"`, node('r', node('s')), deep());
  const press = async (keys: string) => {
    // Puts each word in braces and drops the spaces, so `Tab Enter` becomes `{Tab}{Enter}`.
    await userEvent.keyboard(keys.replace(/\w+/g, '{$&}').replaceAll(' ', ''));
    return document.activeElement?.textContent[0];
  };
  expect(await press('Tab ArrowRight Enter')).toBe('s');
  expect(await press('ArrowDown ArrowRight ArrowRight Enter')).toBe('b');
  expect([shown(), heard]).toEqual(['rs -a(+b* g)', ['leaf s', 'branch b']]);
  // `End` goes to `g`, the first `ArrowLeft` to its parent `a`, and the second closes `a`. No row
  // is left below, so `ArrowDown` stays there.
  expect(await press('End ArrowLeft ArrowLeft ArrowDown')).toBe('a');
  expect([shown(), tree.querySelectorAll('[tabindex="0"]').length]).toEqual(['rs +a(+b* g)', 1]);
  tree.removeNode(tree.getNodeFromId('a') as TreeNode);
  expect(document.activeElement?.textContent).toBe('rs');
});

test('the focus stays at its node in a new tree, or goes to the nearest one above that is left', async () => {
  const { tree, label, remove, shown } = open(CHAINS, deep(), node('z'));
  const focused = () => document.activeElement?.textContent;
  tree.markSelected('d');
  await userEvent.keyboard('{Tab}');
  expect([focused(), document.activeElement?.ariaCurrent]).toEqual(['d', 'true']);
  tree.setup(node('root', deep(), node('z')));
  expect(focused()).toBe('d');
  tree.setup(node('root', node('a', node('b', node('c'), node('f')), node('g')), node('z')));
  // `c` has lost its children in the new tree, so the focus moves from `d` to the nearest ancestor
  // that still exists.
  expect(focused()).toBe('c');
  tree.markSelected('z');
  label('c').parentElement?.blur();
  // With the focus outside, the Tab key would normally lead to the selected `z`. Here the row it
  // pointed to is removed, so the nearest one above, `b`, takes precedence.
  remove(tree.getNodeFromId('c'), 'b');
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement?.contains(label('b'))).toBe(true);
  tree.setup(node('root', node('a', node('g'), node('h'))));
  // Only the branches above the found node are opened, so `a` gets the focus but stays closed.
  expect([focused(), shown()]).toEqual(['a', '+a']);
});

test('the Tab key stops only at the buttons of the row that it has reached', async () => {
  const row = (id: string) => ({ id, label: html`${id} <button>Train</button>` });
  const { tree, label } = open('', row('a'), row('b'));
  await userEvent.keyboard('{Tab}{ArrowDown}{Tab}');
  expect(document.activeElement).toBe(label('b').querySelector('button'));
  // Writes a new button into a row that the Tab key must skip. Going back from the button of `b`
  // then takes two steps, to the row and out of the tree; a stop at the new button would keep the
  // focus inside.
  tree.redrawLabel('a');
  await userEvent.keyboard('{Shift>}{Tab}{Tab}{/Shift}');
  expect(tree.contains(document.activeElement)).toBe(false);
});

test('a tree that has the focus itself, as Firefox scrolls it sideways, still leads to the selected row', async () => {
  const { tree } = open('', node('a'), node('b'));
  // Makes the tree itself a stop, so the first Tab lands on it and the second must reach `b`, not
  // the first row.
  tree.tabIndex = 0;
  tree.markSelected('b');
  await userEvent.keyboard('{Tab}{ArrowRight}{Tab}');
  expect(document.activeElement?.textContent).toBe('b');
});

test('a click without a pointer, as a screen reader makes it, chooses the item that it is on', () => {
  const { tree, heard, shown } = open('', node('a', node('b')), node('c'));
  // `click()` goes to the item itself, not to a label or text inside it, and carries no pointer
  // position.
  for (const item of tree.querySelectorAll<HTMLElement>('.ov-tree > li')) item.click();
  expect([heard, shown()]).toEqual([['branch a', 'leaf c'], '-a(b) c']);
});

test('a command of the context menu is an event of the tree, until that is destroyed', async () => {
  const { tree, label, tap, heard } = open('', {
    id: 'a',
    getLabel: (place) => (place?.forContext ? 'plain' : 'rich'),
  });
  const cut = vi.fn();
  tree.on('cut', cut);
  tree.init({ contextActions: [{ name: 'cut', label: 'Cut' }] });
  // The header must now come from `getLabel` with `forContext`, hence `plain`, and not from the
  // drawn label `rich`.
  tree.setUseTargetForContextLabel(false);
  await userEvent.keyboard('{Tab}{Shift>}{F10}{/Shift}');
  await expect.poll(() => document.querySelector('.ov-context-menu-header')?.textContent).toBe('plain');
  await userEvent.click(document.querySelector('.ov-context-menu-cmd') as Element);
  expect(cut.mock.calls).toMatchObject([[{ id: 'a', leaf: true, domNode: label('a') }]]);
  // The label stays on the page and can still be tapped, but the tap is no longer heard. The
  // cleanup of `open` calls `destroy` again, which changes nothing.
  tree.destroy();
  await tap('a');
  expect([heard, document.querySelector('.ov-context-menu')]).toEqual([[], null]);
});

test('the item with the focus has an outline for users of a keyboard, but none after a tap', async () => {
  const { label } = open('', node('a'));
  const { classList } = document.body;
  await userEvent.tab();
  expect(getComputedStyle(label('a')).outlineStyle).toBe('solid');
  classList.add('ov-tapped');
  // The body outlives the test, so the class would otherwise remove the outline in later ones.
  onTestFinished(() => classList.remove('ov-tapped'));
  expect(getComputedStyle(label('a')).outlineStyle).toBe('none');
});

import '../../../ui/tree/tree-view.ts';
import { translate } from '../../../foundation/i18n/translate.ts';
import { listen, onEnd } from '../../../foundation/lifetime.ts';
import { fill, html, plainText } from '../../../foundation/markup.ts';
import type { TreeNode } from '../../../ui/tree/tree-node.ts';
import type { TreeView } from '../../../ui/tree/tree-view.ts';
import { note } from '../panel-note.ts';
import type { SetTreeNode } from '../panel-records.ts';

interface SetNode extends TreeNode {
  setId: SetTreeNode['id'];
}

/** Fills `place` with the sets below a root, the first folder open. Calls `choose` with the id of a tapped set. */
export function showSetTree(
  place: Element,
  root: SetTreeNode,
  choose: (id: SetTreeNode['id']) => void,
  life: AbortSignal,
): void {
  const nodes = toNode(root, 'sets');
  const [first] = nodes.children ?? [];
  if (!first) {
    fill(place, note(translate('No problem sets')));
    return;
  }
  first.open = true;
  fill(place, html`<ov-tree aria-label="${translate('Problem set')}"></ov-tree>`);
  const tree = place.firstElementChild as TreeView<SetNode>;
  tree.setup(nodes);
  listen(tree, 'leafSelected', ({ node }) => choose(node.setId), life);
  onEnd(life, () => tree.destroy());
}

/**
 * Escapes the label, because users name their own sets. The node's id is its place in the tree, because a folder and a
 * set may have the same id.
 */
function toNode({ id, label = '', name_escaped, children, open }: SetTreeNode, place: string): SetNode {
  return {
    id: place,
    setId: id,
    label: html`${translate(name_escaped ? plainText(label) : label)}`,
    children: children?.map((child, i) => toNode(child, `${place}-${i}`)),
    open,
  };
}

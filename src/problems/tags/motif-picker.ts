import '../../ui/tree/tree-view.ts';
import { compareTexts } from '../../foundation/i18n/collation.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { listen } from '../../foundation/lifetime.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import { cancelButton } from '../../ui/notices/stock-dialogs.ts';
import type { TreeNode } from '../../ui/tree/tree-node.ts';
import type { TreeView } from '../../ui/tree/tree-view.ts';
import { openDialog } from './tag-dialog.ts';
import type { TagChoice, TagTreeNode } from './tag-messages.ts';

/** A motif with its name in the user's language. */
export interface NamedMotif {
  tag: TagChoice;
  name: string;
}

/** A motif or, without a tag, a folder. */
interface MotifNode extends TreeNode {
  tag?: TagChoice;
  name: string;
  children: MotifNode[];
}

/** Called with the motif that was tapped in a dialog. If `replaces` is false, open descriptions stay open. */
export type Choose = (tag: TagChoice, dialog: DialogElement, replaces: boolean) => void;

/** Lets the user choose a motif from a list. */
export function openMotifList(motifs: readonly NamedMotif[], choose: Choose, life: AbortSignal): void {
  const items = motifs.map(({ name }) => html`<li class="ov-add-tag-item"><button type="button">${name}</button></li>`);
  const dialog = openPicker(html`<ul class="ov-add-tag-list">${items}</ul>`, life);
  new EventDelegator(life).delegate(dialog, 'tap', '.ov-add-tag-item', ({ currentTarget: item, shiftKey }) => {
    const motif = motifs[[...(item.parentElement as Element).children].indexOf(item)];
    if (motif) choose(motif.tag, dialog, !shiftKey);
  });
}

/** Lets the user choose a motif from the tree. */
export function openMotifTree(root: TagTreeNode, choose: Choose, life: AbortSignal): void {
  const dialog = openPicker(
    html`<ov-tree label-clicks-expand="false" aria-label="${translate('Motifs')}"></ov-tree>`,
    life,
  );
  const tree = dialog.querySelector('ov-tree') as TreeView<MotifNode>;
  tree.setup(toMotifNode(root));
  for (const name of ['leafSelected', 'branchSelected'] as const) {
    listen(tree, name, ({ node, e }) => node.tag && choose(node.tag, dialog, !e.shiftKey), life);
  }
}

function openPicker(content: Markup, life: AbortSignal): DialogElement {
  const dialogClass = 'ov-tag-list-dialog ov-noselect';
  return openDialog(
    { title: translate('Add tag'), dialogClass, onlyOne: true, content, buttons: [cancelButton()] },
    life,
  );
}

/** Translates the tree, and sorts each branch by name. */
function toMotifNode({ id, label, category_id, children = [], tag_desc, group_id }: TagTreeNode): MotifNode {
  const name = translate(label);
  return {
    id,
    name,
    label: html`${name}`,
    ...(category_id !== undefined && { tag: { category_id, tag_name: label, tag_desc, group_id } }),
    children: children.map(toMotifNode).sort((a, b) => compareTexts(a.name, b.name)),
  };
}

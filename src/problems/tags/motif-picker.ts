import '../../ui/tree/tree-view.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { listen } from '../../foundation/lifetime.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { TextFieldElement } from '../../ui/controls/text-field.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import { cancelButton } from '../../ui/notices/stock-dialogs.ts';
import type { TreeView } from '../../ui/tree/tree-view.ts';
import { type MotifNode, motifsOf, type NamedMotif, searchMotifs, toMotifNode } from './motif-search.ts';
import { openDialog } from './tag-dialog.ts';
import type { TagChoice, TagTreeNode } from './tag-messages.ts';

/** Called with the motif that was tapped in a dialog. If `replaces` is false, open descriptions stay open. */
export type Choose = (tag: TagChoice, dialog: DialogElement, replaces: boolean) => void;

/** Lets the user find a motif in a list. */
export function openMotifList(motifs: readonly NamedMotif[], choose: Choose, life: AbortSignal): void {
  openPicker(motifs, motifs, undefined, choose, life);
}

/** Lets the user find a motif in the tree, or by a part of its name. */
export function openMotifTree(root: TagTreeNode, choose: Choose, life: AbortSignal): void {
  const nodes = toMotifNode(root);
  const markup = html`<ov-tree label-clicks-expand="false" aria-label="${translate('Motifs')}"></ov-tree>`;
  const dialog = openPicker(motifsOf(nodes), [], markup, choose, life);
  const tree = dialog.querySelector('ov-tree') as TreeView<MotifNode>;
  tree.setup(nodes);
  for (const name of ['leafSelected', 'branchSelected'] as const) {
    listen(tree, name, ({ node, e }) => node.tag && choose(node.tag, dialog, !e.shiftKey), life);
  }
}

/** Opens the dialog with its search. While nothing is typed, it shows `browser` and the motifs in `first`. */
function openPicker(
  motifs: readonly NamedMotif[],
  first: readonly NamedMotif[],
  browser: Markup | undefined,
  choose: Choose,
  life: AbortSignal,
): DialogElement {
  const events = new EventDelegator();
  const search = TextFieldElement.create({ label: translate('Search'), autoComplete: false, compact: true });
  const dialog = openDialog(
    {
      title: translate('Add tag'),
      dialogClass: 'ov-tag-list-dialog ov-noselect',
      onlyOne: true,
      content: html`${search}<div class="ov-motif-picker">${browser}<ul class="ov-add-tag-list"></ul></div>`,
      buttons: [cancelButton()],
      closeCallback: () => events.destroy(),
    },
    life,
  );
  const list = dialog.querySelector('.ov-add-tag-list') as Element;
  let shown = first;
  const show = (text: string) => {
    shown = text ? searchMotifs(motifs, text) : first;
    const items = shown.map(
      ({ name }) => html`<li class="ov-add-tag-item"><button type="button">${name}</button></li>`,
    );
    fill(list, html`${items}${text && shown.length === 0 && html`<li>${translate('No results')}</li>`}`);
    dialog.querySelector('ov-tree')?.classList.toggle('ov-hidden', text !== '');
  };
  events.delegate(dialog, 'input', 'text-field input', ({ target }) => show((target as HTMLInputElement).value.trim()));
  events.delegate(dialog, 'tap', '.ov-add-tag-item', ({ currentTarget, shiftKey }) => {
    const motif = shown[[...list.children].indexOf(currentTarget)];
    if (motif) choose(motif.tag, dialog, !shiftKey);
  });
  show('');
  return dialog;
}

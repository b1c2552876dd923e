/*
 * Shows folding panels beside floating menus and a context menu. One list of commands feeds the
 * small floating menus and the context menu, and what the user picks ends in one handler that
 * opens a text dialog or shows the command's name. The long floating menu gets chapters instead.
 */
import { html } from '../../src/foundation/markup.ts';
import '../../src/ui/controls/collapsible.ts';
import '../../src/ui/menus/fab-menu.ts';
import { ContextMenu } from '../../src/ui/menus/context-menu.ts';
import type { FabMenu } from '../../src/ui/menus/fab-menu.ts';
import { DialogElement } from '../../src/ui/notices/dialog.ts';
import { snackbar } from '../../src/ui/notices/snackbar.ts';
import { addSection } from './section.ts';

/**
 * `obey` compares `name`, not `label`, so renaming 'annotate' here alone would turn its dialog
 * into a mere notice.
 */
const commands = [
  { name: 'annotate', label: 'Annotate', icon: 'edit' },
  { name: 'settings', label: 'Board settings', icon: 'settings' },
  { name: 'rotate', label: 'Rotate board', icon: 'cached' },
];

/** Shows folding panels, floating menus and a context menu. */
export function show(page: Element): void {
  const section = addSection(
    page,
    'Menus',
    html`<fab-menu class="gallery-long" spacing="2" type="down" use-labels="true" doc-click-close scroll-to-last="true"></fab-menu>
      <ov-collapsible label="Closed panel" icon="label">Text <b>and</b> more</ov-collapsible>
      <ov-collapsible label="Open panel" start-open>Text <b>and</b> more</ov-collapsible>
      <div class="row">
        <fab-menu spacing="2" type="down" use-labels="true" doc-click-close></fab-menu>
        <fab-menu></fab-menu>
        <button class="ov-text-button ov-text-button--raised gallery-tap">Tap me</button>
        <button class="ov-text-button ov-text-button--raised gallery-hold ov-long-pressable">Hold me</button>
      </div>`,
  );
  // This loop covers the long menu as well, which gets its listener here.
  for (const fab of section.querySelectorAll<FabMenu>('fab-menu')) {
    fab.setMenuItems(commands);
    fab.on('menuSelected', ({ cmd }) => obey(cmd));
  }
  const chapters = Array.from({ length: 16 }, (_, i) => ({
    name: `${i + 1}`,
    label: `Chapter ${i + 1}`,
    icon: 'book',
  }));
  // This has to come after the loop, which would otherwise put the commands back in place of the
  // chapters. The listener stays, so picking "Chapter 3" shows a notice with "3".
  section.querySelector<FabMenu>('.gallery-long')?.setMenuItems(chapters);
  // The first target names no event and so leaves the choice to `ContextMenu`, while the second
  // asks for a long press.
  const targets = [{ className: '.gallery-tap' }, { className: '.gallery-hold', event: 'long-press' }];
  const menu = new ContextMenu({ targets, actions: commands });
  menu.setContext({ label: '12...Nf6' });
  menu.on('ov-context-action', ({ cmd }) => obey(cmd));
}

/**
 * Names other than 'annotate' are shown as they are: "Rotate board" gives the notice "rotate".
 */
function obey(command: string): void {
  if (command === 'annotate')
    DialogElement.showTextInput({ title: 'Annotate', inputName: 'text', inputLabel: 'Comment' });
  else snackbar.showToast(command);
}

import { withFeature } from '../../ui/chunks.ts';
import { unlessLeft } from '../../ui/notices/unless-left.ts';
import type { BoardSetupPanel } from './board-setup-panel.ts';
import type { SetupOptions } from './setup-dialog.ts';

/** Opens the setup dialog as soon as its code has loaded, unless the user has left the view. */
export function openBoardSetup(options: SetupOptions): void {
  const open = () => (customElements.get('board-setup-panel') as typeof BoardSetupPanel).createDialog(options);
  withFeature('board-setup-panel', unlessLeft(open));
}

import { withFeature } from '../../ui/chunks.ts';
import type { BoardSetupPanel } from './board-setup-panel.ts';
import type { SetupOptions } from './setup-dialog.ts';

/** Opens the setup dialog as soon as its code has loaded. */
export function openBoardSetup(options: SetupOptions): void {
  withFeature('board-setup-panel', () => {
    (customElements.get('board-setup-panel') as typeof BoardSetupPanel).createDialog(options);
  });
}

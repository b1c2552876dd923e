import { translate } from '../../foundation/i18n/translate.ts';
import { keyboardShortcuts } from '../../foundation/input/shortcuts.ts';
import { onEnd } from '../../foundation/lifetime.ts';

/** Dialogs beside the panel, and focused elements that use the space key themselves. */
const TAKES_SPACE = 'ov-dialog, :is(button, input, [role="button"]):focus-visible';

/**
 * Lets the space key play the best move while a panel is displayed. `play` must return whether there was one to play.
 */
export function listenToSpace(panel: HTMLElement, play: () => boolean, life: AbortSignal): void {
  const pressed = ({ e }: { e: KeyboardEvent }) => {
    const isTaken = e.target instanceof Element && e.target.closest(TAKES_SPACE);
    if (!isTaken && play()) e.preventDefault();
  };
  const description = { text: translate('Play best move'), group: translate('Engine') };
  const shortcut = keyboardShortcuts.on('Space', pressed, undefined, description, () => panel);
  onEnd(life, () => shortcut.detatch());
}

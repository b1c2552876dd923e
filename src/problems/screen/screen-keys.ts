import { translate } from '../../foundation/i18n/translate.ts';
import { keyboardShortcuts } from '../../foundation/input/shortcuts.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { FullscreenControl } from '../../foundation/page/fullscreen.ts';

/** Elements that use the space key themselves, and dialogs beside the board. */
const TAKES_KEYS = 'button, input, [role="button"], [role="treeitem"], ov-select, ov-dialog';

/** Sets up the keyboard shortcuts of a problem screen. They work only while it is displayed. */
export function listenToKeys(screen: HTMLElement, next: (press: Event) => void, signal: AbortSignal): void {
  const add = (key: string, text: string, act: (press: Event) => void) => {
    const pressed = ({ e }: { e: Event }) => {
      if (!(e.target instanceof Element && e.target.closest(TAKES_KEYS))) act(e);
    };
    const description = { text, group: translate('Problems') };
    const shortcut = keyboardShortcuts.on(key, pressed, undefined, description, () => screen);
    onEnd(signal, () => shortcut.detatch());
  };
  add('Space', translate('Go to next problem'), next);
  add('+', translate('Enter fullscreen mode'), () => FullscreenControl.request());
}

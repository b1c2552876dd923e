import { redo, undo } from 'prosemirror-history';
import { type Command, Plugin } from 'prosemirror-state';
import { keyboardShortcuts } from '../../foundation/input/shortcuts.ts';

const KEYS: [definition: string, command: Command][] = [
  ['Control+z', undo],
  ['Meta+z', undo],
  ['Control+Z', redo],
  ['Meta+Z', redo],
  ['Control+y', redo],
];

/**
 * Keys for undo and redo while a board or its moves have the focus: other keys there change the book, and one of them
 * deletes moves.
 */
export const undoKeys = new Plugin({
  view(view) {
    const shortcuts = KEYS.map(([definition, command]) => {
      const pressed = ({ e }: { e: KeyboardEvent }) => {
        if (command(view.state, view.dispatch)) e.preventDefault();
      };
      return keyboardShortcuts.on(definition, pressed, undefined, undefined, () => view.dom);
    });
    return {
      destroy() {
        for (const shortcut of shortcuts) shortcut.detatch();
      },
    };
  },
});

import { ComponentFactory } from '../../foundation/component/factory.ts';
import { DragAndDrop } from '../../foundation/input/drag.ts';

/** Puts a dialog back in its place after a drag: in the middle, below the top bar. */
export function centreDialog({ style }: HTMLElement): void {
  style.margin = style.left = style.top = '';
}

/** Lets the user drag a dialog by its title bar, until the result is destroyed. */
export function dragByHeader(dialog: HTMLElement): DragAndDrop {
  const drag = new DragAndDrop({
    container: dialog,
    dragHandleSelector: '.ov-dialog-header',
    center: false,
    constrainTop: true,
  });
  drag.on('dragMove', () => {
    dialog.style.margin = '0'; // the style sheet centres dialogs by their margins
  });
  drag.on('dragEnd', () => {
    // Behind the notch no finger could take hold of the title bar again.
    if (dialog.style.top) dialog.style.top = `max(${dialog.offsetTop}px, var(--ov-safe-top))`;
    ComponentFactory.layoutOnNeeded(dialog);
  });
  return drag;
}

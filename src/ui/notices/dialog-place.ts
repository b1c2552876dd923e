import { ComponentFactory } from '../../foundation/component/factory.ts';
import { DragAndDrop } from '../../foundation/input/drag.ts';

/** Puts a dialog in the middle, below the top bar. */
export function centreDialog({ style, offsetWidth }: HTMLElement): void {
  // One that waits unseen for its view has no width yet: the style sheet centres a dialog of the usual width.
  style.left = offsetWidth > 0 ? `${Math.max(0, (window.innerWidth - offsetWidth) / 2)}px` : '';
  style.top = '';
}

/** Lets a dialog follow the finger that holds its title bar, until the result is destroyed. */
export function dragByHeader(dialog: HTMLElement): DragAndDrop {
  const drag = new DragAndDrop({
    container: dialog,
    dragHandleSelector: '.ov-dialog-header',
    center: false,
    constrainTop: true,
  });
  drag.on('dragEnd', () => {
    // Behind the notch no finger could take hold of the title bar again.
    if (dialog.style.top) dialog.style.top = `max(${dialog.offsetTop}px, var(--ov-safe-top))`;
    ComponentFactory.layoutOnNeeded(dialog);
  });
  return drag;
}

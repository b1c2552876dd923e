import { ComponentFactory } from '../../foundation/component/factory.ts';
import { DragAndDrop } from '../../foundation/input/drag.ts';

/** Puts a dialog in the middle, below the top bar. */
export function centreDialog({ style, offsetWidth }: HTMLElement): void {
  // A dialog in a hidden view has no width yet: the style sheet centres it as one of the usual width.
  style.left = offsetWidth > 0 ? `${Math.max(0, (window.innerWidth - offsetWidth) / 2)}px` : '';
  style.top = '';
}

/** Lets the user drag a dialog by its title bar, until the result is destroyed. */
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

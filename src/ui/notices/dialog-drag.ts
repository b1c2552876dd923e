import { ComponentFactory } from '../../foundation/component/factory.ts';
import { DragAndDrop } from '../../foundation/input/drag.ts';
import { DRAGGABLE } from './dialog-element.ts';

// Lets the user drag dialogs by their title bars.
const drag = new DragAndDrop({
  container: document.body,
  childSelector: `.${DRAGGABLE}`,
  dragHandleSelector: '.ov-dialog-header',
  center: false,
  constrainTop: true,
});
drag.on('dragStart', ({ dragNode: { style, offsetLeft } }) => {
  Object.assign(style, { left: `${offsetLeft}px`, margin: '0' }); // the style sheet centres dialogs by their margins
});
drag.on('dragEnd', ({ dragNode: dialog }) => {
  // Behind the notch no finger could take hold of the title bar again.
  if (dialog.style.top) dialog.style.top = `max(${dialog.offsetTop}px, var(--ov-safe-top))`;
  ComponentFactory.layoutOnNeeded(dialog);
});

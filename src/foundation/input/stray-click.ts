// A touch ends with a click, and with the focus, on whatever lies under the finger by then. When the touch itself has
// changed the view or opened a dialog or a menu, that is something that the player has not even seen.

/** What is to become of the click that the latest press still owes. */
let click: 'none' | 'awaited' | 'dropped' = 'none';

/** Lets the press that is under way, or has just made a tap, end without a click. Other presses keep theirs. */
export function dropStrayClick(): void {
  if (click === 'awaited') click = 'dropped';
}

function pressed(): void {
  click = 'awaited';
}

function settled(): void {
  click = 'none';
}

/** A touch whose end is prevented makes no mouse events at all, and so leaves no hover behind. */
function touchEnded(end: TouchEvent): void {
  if (click !== 'dropped' || !end.cancelable) return;
  end.preventDefault();
  settled();
}

/** For a mouse, and for a change that came between the end of a touch and its click. */
function mouseActed(event: MouseEvent): void {
  if (event.detail === 0) return; // the keyboard's click belongs to no press
  if (click === 'dropped') {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  if (event.type === 'click') settled();
}

window.addEventListener('pointerdown', pressed, true);
window.addEventListener('pointercancel', settled, true);
window.addEventListener('touchend', touchEnded, { capture: true, passive: false });
window.addEventListener('mousedown', mouseActed, true);
window.addEventListener('click', mouseActed, true);

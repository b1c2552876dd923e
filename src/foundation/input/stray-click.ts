// A touch ends with a click, and with the focus, on whatever lies under the finger by then. When the touch itself has
// changed the view or opened a dialog or a menu, that is something that the player has not even seen.

/** A click that comes later after the release is not that of the press: a drag makes none. */
const CLICK_MS = 500;

/** The latest press, until its click has come. */
let press: { target: EventTarget | null; isStray: boolean; releasedAt?: number } | undefined;

/**
 * Lets the press that has just been released end without a click. One that is still under way loses its click only
 * if it ends on something else than it began on. Other presses keep theirs.
 */
export function dropStrayClick(): void {
  if (press) press.isStray = true;
}

function pressed({ target }: PointerEvent): void {
  press = { target, isStray: false };
}

function released({ timeStamp, clientX, clientY }: PointerEvent): void {
  if (!press) return;
  press.releasedAt = timeStamp;
  // A dialog may have opened by itself, beside the button that the finger is on.
  press.isStray &&= document.elementFromPoint(clientX, clientY) !== press.target;
}

function settled(): void {
  press = undefined;
}

function isStray({ timeStamp }: Event): boolean {
  return press?.releasedAt !== undefined && press.isStray && timeStamp - press.releasedAt < CLICK_MS;
}

/** A touch whose end is prevented makes no mouse events at all, and so leaves no hover behind. */
function touchEnded(end: TouchEvent): void {
  if (!isStray(end) || !end.cancelable) return;
  end.preventDefault();
  settled();
}

/** For a mouse, and for a change that came between the end of a touch and its click. */
function mouseActed(event: MouseEvent): void {
  if (event.detail === 0) return; // the keyboard's click belongs to no press
  if (isStray(event)) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  if (event.type === 'click') settled();
}

window.addEventListener('pointerdown', pressed, true);
window.addEventListener('pointerup', released, true);
window.addEventListener('pointercancel', settled, true);
window.addEventListener('touchend', touchEnded, { capture: true, passive: false });
window.addEventListener('mousedown', mouseActed, true);
window.addEventListener('click', mouseActed, true);

import { hasStrayed } from './tap.ts';

// A touch ends with a click, and with the focus, on whatever lies under the finger by then. When the touch itself has
// changed the view or opened a dialog or a menu, that is something that the player has not even seen. So is what a second
// tap meets right after it.

/** A click that comes later after the release is not that of the press: a drag makes none. */
const CLICK_MS = 500;
/**
 * A press that comes sooner after a release, at the same place, is the second of two quick taps. So is one after a change
 * for which the first had to wait: nobody aims at what he has not seen for so long.
 */
const DOUBLE_TAP_MS = 250;

interface Press {
  readonly start: PointerEvent;
  readonly target: EventTarget | null;
  /** The second of two quick taps, on what the first one has brought under the finger: nobody hears of it. */
  readonly isUnseen: boolean;
  isStray: boolean;
  /** When it has changed the page last. */
  changedAt?: number;
  releasedAt?: number;
  /** Its click has come, or never will. */
  isSettled?: boolean;
}

let press: Press | undefined;

/**
 * Lets the press that has just been released end without a click. One that is still under way loses its click only
 * if it ends on something else than it began on. Other presses keep theirs, but for the second of two quick taps.
 */
export function dropStrayClick(): void {
  if (!press) return;
  press.isStray = true;
  press.changedAt = performance.now();
}

function pressed(start: PointerEvent): void {
  const { target } = start;
  const isUnseen = press !== undefined && press.target !== target && isSecondTap(press, start);
  press = { start, target, isUnseen, isStray: isUnseen };
  if (isUnseen) start.stopImmediatePropagation();
}

/** A mouse is no matter: whoever presses its button twice aims each time. */
function isSecondTap({ start, releasedAt = 0, changedAt }: Press, next: PointerEvent): boolean {
  if (changedAt === undefined || next.pointerType !== 'touch' || hasStrayed(start, next)) return false;
  return next.timeStamp - Math.max(releasedAt, changedAt) < DOUBLE_TAP_MS;
}

function released(release: PointerEvent): void {
  if (!press) return;
  press.releasedAt = release.timeStamp;
  if (press.isUnseen) release.stopImmediatePropagation();
  // A dialog may have opened by itself, beside the button that the finger is on.
  else press.isStray &&= document.elementFromPoint(release.clientX, release.clientY) !== press.target;
}

function settled(): void {
  if (press) press.isSettled = true;
}

function isStray({ timeStamp }: Event): boolean {
  if (!press || press.isSettled || press.releasedAt === undefined) return false;
  return press.isStray && timeStamp - press.releasedAt < CLICK_MS;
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

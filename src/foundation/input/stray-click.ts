import { hasStrayed, isPressless } from './tap.ts';

// Browsers end a touch with a click, and give the focus, to whatever then lies under the finger. If the touch has just
// changed the view or opened a dialog, the user hasn't even seen that element. The same holds for a quick second tap.
// This file drops such clicks and taps.

/** A click this soon after a release belongs to its press. A drag, for one, makes none. */
const CLICK_MS = 500;
/**
 * A press at the same place this soon after a release belongs to the same series of quick taps. If the page changed only after
 * the release, the time counts from that change: nobody aims at something that has just appeared.
 */
const DOUBLE_TAP_MS = 250;
/** The same once a tap has hit something unseen: whoever goes on tapping still hasn't looked. */
const SERIES_MS = 400;

interface Press {
  readonly start: PointerEvent;
  readonly target: EventTarget | null;
  /** One of several quick taps, on an element that the first has brought under the finger. No handler gets it. */
  readonly isUnseen: boolean;
  isStray: boolean;
  /** When the press, or the first one of its series of quick taps, last changed the page. */
  changedAt: number | undefined;
  releasedAt?: number;
  /** Whether its click has come, or can't come any more. */
  isSettled?: boolean;
}

let press: Press | undefined;

/**
 * Call it when a press has changed the page. If that press has been released, its click is dropped. If it is still
 * held, its click is dropped only if it ends on another element than it began on.
 */
export function dropStrayClick(): void {
  if (!press) return;
  press.isStray = true;
  press.changedAt = performance.now();
}

function pressed(start: PointerEvent): void {
  const { target } = start;
  const isUnseen = press !== undefined && (press.isUnseen || press.target !== target) && isNextTap(press, start);
  press = { start, target, isUnseen, isStray: isUnseen, changedAt: isUnseen ? press?.changedAt : undefined };
  if (isUnseen) start.stopImmediatePropagation();
}

/** Only for touch: with a mouse, users aim at each click. */
function isNextTap({ start, releasedAt = 0, changedAt, isUnseen }: Press, next: PointerEvent): boolean {
  if (changedAt === undefined || next.pointerType !== 'touch' || hasStrayed(start, next)) return false;
  return next.timeStamp - Math.max(releasedAt, changedAt) < (isUnseen ? SERIES_MS : DOUBLE_TAP_MS);
}

function released(release: PointerEvent): void {
  if (!press) return;
  press.releasedAt = release.timeStamp;
  if (press.isUnseen) release.stopImmediatePropagation();
  // The click stands if the finger is still on the same element: a dialog may have opened by itself, elsewhere.
  else press.isStray &&= document.elementFromPoint(release.clientX, release.clientY) !== press.target;
}

function settled(): void {
  if (press) press.isSettled = true;
}

function isStray({ timeStamp }: Event): boolean {
  if (!press || press.isSettled || press.releasedAt === undefined) return false;
  return press.isStray && timeStamp - press.releasedAt < CLICK_MS;
}

/** Preventing the end of a touch prevents all its mouse events, so that no hover style stays behind. */
function touchEnded(end: TouchEvent): void {
  if (!isStray(end) || !end.cancelable) return;
  end.preventDefault();
  settled();
}

/** For clicks that `touchEnded` can't prevent: of a mouse, or of a touch after whose end the page has changed. */
function mouseActed(event: MouseEvent): void {
  if (isPressless(event)) return;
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

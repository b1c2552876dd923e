import { hasStrayed, isPressless, type TapEvent } from './tap.ts';

// Browsers end a touch with a click, and give the focus, to whatever then lies under the finger, even if the touch has
// just brought it there. Further quick taps hit it, too. But users haven't seen it yet. So this file drops clicks and
// quick taps on what has come to the place of something else. It also drops taps that only stop a list after a swipe.

/** A touch this soon after a release, at the same place, is the next one of several quick taps. */
const QUICK_MS = 400;
/** A click this soon after a release belongs to its press, even on a busy phone. */
const CLICK_MS = 1000;
/** A list that has scrolled twice this recently after a swipe is still in motion, even on a busy phone. */
const MOTION_MS = 150;
/** Boxes whose controls ignore presses for a moment after the opening. Such a press hits the box. */
const BOXES = 'ov-dialog, .ov-menu, .ov-side-menu';
/** Elements that stay the same for users, whatever changes in them. All others stand for themselves. */
const CONTROLS = `a, button, chess-board, label, li, tr, [role="button"], ${BOXES}`;

interface Press {
  readonly start: PointerEvent;
  /** What the user has seen and pressed, and where. In a series of quick taps, the first one counts. */
  readonly seen: { control: Element; place: PointerEvent };
  /** Whether it would press anything else. */
  isStray: boolean;
  /** Until the release, the time of the press. There is no release if the pressed element is removed. */
  releasedAt: number;
  /** What had the focus at the release. */
  focus?: Element | null;
}

/** The latest press, unless it has become a swipe. */
let press: Press | undefined;
let latestScroll: Event | undefined;
/** The one before `latestScroll`. A list that scrolls only once isn't in motion: rows may have appeared above. */
let earlierScroll: Event | undefined;

/** Drops the tap and the click of the latest press. Call it before the release gets to the tap detector. */
export function dropPress(): void {
  if (press) press.isStray = true;
}

function controlOf(target: EventTarget | null): Element {
  return target instanceof Element ? (target.closest(CONTROLS) ?? target) : document.documentElement;
}

/** Whether a control is the old one for users. Many lists draw their rows anew after a tap. */
function isSame(old: Element, now: Element): boolean {
  if (old === now || old.isConnected) return old === now;
  const isAlike = old.localName === now.localName && old.classList[0] === now.classList[0];
  return isAlike && (old.textContent === now.textContent || now.closest('li, tr') !== null);
}

/** Whether a press hits what has come to the place of something else. Otherwise the user may mean the element beside it. */
function isUnseen({ control, place }: Press['seen'], pressed: Element): boolean {
  if (isSame(control, pressed)) return false;
  return !isSame(control, controlOf(document.elementFromPoint(place.clientX, place.clientY)));
}

/** Whether a touch is the next one of several quick taps. With a mouse, users aim at each click. */
function isNextTap({ start, seen, releasedAt }: Press, next: PointerEvent): boolean {
  if (seen.control.matches(BOXES) && seen.control.contains(next.target as Node)) return false; // the last one was too early
  return next.pointerType === 'touch' && next.timeStamp - releasedAt < QUICK_MS && !hasStrayed(start, next);
}

/** Whether a finger stops a list that is still in motion after a swipe. Browsers make no click of that, either. */
function stopsList({ pointerType, target, timeStamp }: PointerEvent): boolean {
  if (press || !earlierScroll || pointerType === 'mouse') return false;
  return timeStamp - earlierScroll.timeStamp < MOTION_MS && (earlierScroll.target as Node).contains(target as Node);
}

function pressed(start: PointerEvent): void {
  const control = controlOf(start.target);
  const seen = press && isNextTap(press, start) ? press.seen : { control, place: start };
  press = { start, seen, isStray: stopsList(start) || isUnseen(seen, control), releasedAt: start.timeStamp };
  if (press.isStray) start.stopImmediatePropagation();
}

function released(release: PointerEvent): void {
  if (!press) return;
  press.releasedAt = release.timeStamp;
  press.focus = document.activeElement;
}

/** The release itself must reach everybody: it ends what a press has begun, maybe that of another finger. */
function tapped(tap: TapEvent): void {
  if (press?.isStray && tap.origEvent?.type === 'pointerup') tap.stopImmediatePropagation();
}

function swiped(): void {
  press = undefined;
  window.addEventListener('scroll', scrolled, true); // before the first swipe, only the page itself scrolls
}

function scrolled(scroll: Event): void {
  earlierScroll = latestScroll;
  latestScroll = scroll;
}

function mouseActed(event: MouseEvent): void {
  if (!press || isPressless(event)) return;
  const { releasedAt, focus = document.activeElement } = press;
  if (event.timeStamp - releasedAt >= CLICK_MS) return; // a screen reader has made it
  if (event.type === 'mousedown') {
    press.isStray ||= isUnseen(press.seen, controlOf(event.target));
    if (focus !== document.activeElement) event.preventDefault(); // the tap has moved the focus, which stays there
  }
  if (!press.isStray) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

window.addEventListener('pointerdown', pressed, true);
window.addEventListener('pointerup', released, true);
window.addEventListener('pointercancel', swiped, true);
window.addEventListener('tap', tapped, true);
window.addEventListener('mousedown', mouseActed, true);
window.addEventListener('click', mouseActed, true);

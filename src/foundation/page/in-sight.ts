import { onEnd } from '../lifetime.ts';

/** Whether the user can see an element: its view is open, and the page isn't in the background. */
export const isInSight = (place: Element): boolean => !document.hidden && place.checkVisibility();

/** Calls `changed` when an element comes into sight, and when it goes out of it, until `life` ends. */
export function followSight(place: Element, changed: (isInSight: boolean) => void, life: AbortSignal): void {
  let last = isInSight(place);
  const check = () => {
    const now = isInSight(place);
    if (now === last) return;
    last = now;
    changed(now);
  };
  const size = new ResizeObserver(check); // in a hidden view, an element has no size
  size.observe(place);
  onEnd(life, () => size.disconnect());
  document.addEventListener('visibilitychange', check, { signal: life });
}

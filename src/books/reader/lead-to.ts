/** When to scroll to a distant part, in ms. Pages on the way get their heights only after the first scroll. */
const AIMS = [0, 50, 150, 300];

/** Leads the reader to a part of the book. Scrolls smoothly if it is near, and jumps otherwise. */
export function leadTo(element: Element): void {
  const isNear =
    element.checkVisibility({ contentVisibilityAuto: true }) &&
    Math.abs(element.getBoundingClientRect().top) < 3 * innerHeight;
  if (isNear) element.scrollIntoView({ behavior: 'smooth' });
  else for (const ms of AIMS) setTimeout(() => element.scrollIntoView(), ms);
}

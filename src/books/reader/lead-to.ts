/** Milliseconds after which the aim is taken again: pages on a long way get their heights only when one arrives. */
const AIMS = [0, 50, 150, 300];

/** Leads the reader to a part of the book: what is near is scrolled to. */
export function leadTo(element: Element): void {
  const isNear =
    element.checkVisibility({ contentVisibilityAuto: true }) &&
    Math.abs(element.getBoundingClientRect().top) < 3 * innerHeight;
  if (isNear) element.scrollIntoView({ behavior: 'smooth' });
  else for (const ms of AIMS) setTimeout(() => element.scrollIntoView(), ms);
}

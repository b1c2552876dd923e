/** When to scroll to a distant part, in ms. Pages on the way get their heights only after the first scroll. */
const AIMS = [0, 50, 150, 300];

/** Scrolls to a part of the book, smoothly if it is near. Its title gets the focus, or in an editor the cursor. */
export function leadTo(element: Element): void {
  const isNear =
    element.checkVisibility({ contentVisibilityAuto: true }) &&
    Math.abs(element.getBoundingClientRect().top) < 3 * innerHeight;
  if (isNear) element.scrollIntoView({ behavior: 'smooth' });
  else for (const ms of AIMS) setTimeout(() => element.scrollIntoView(), ms);
  const title = element.querySelector<HTMLElement>('.title') ?? (element as HTMLElement);
  if (!title.isContentEditable) {
    title.tabIndex = -1;
    title.focus({ preventScroll: true });
  } else if (document.activeElement?.matches(':focus-visible')) getSelection()?.collapse(title, 0); // not on a phone
}

import { parentOf } from './parent-of.ts';

const FOCUSABLE = 'a[href], button, input, select, textarea, [tabindex]';
/** A phone opens its keyboard for these. */
export const TEXT_FIELDS = 'textarea, input:not([type="checkbox"], [type="radio"], [type="range"])';
/** Beyond these, nothing counts as near. */
const BOUNDS = 'main, [data-view], .ov-playing-mode-element, [role="dialog"]';

/** These buttons lead on, such as "Give Up" or "Resign". The one beside a lost one does something else. */
const COMMANDS = '.ov-header, .ov-problems-actions-buttons, .ov-board-nav-action:not(:disabled)';

/** An element and its ancestors, each with its place among its siblings. They may all be gone later. */
export type Way = { element: HTMLElement; index: number }[];

export function wayTo(element: Element | null): Way {
  const parent = element && element !== document.body && parentOf(element);
  if (!parent) return [];
  return [{ element: element as HTMLElement, index: [...parent.children].indexOf(element) }, ...wayTo(parent)];
}

/** The elements that can take the focus by the Tab key, in their order. */
export function tabStops(root: Element): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(FOCUSABLE)].filter((stop) => stop.tabIndex >= 0 && isInReach(stop));
}

/** Whether an element can have the focus. A disabled button or one in a closing dialog can't. */
export function isInReach(element: Element): boolean {
  const isShown = element.getClientRects().length > 0 && getComputedStyle(element).visibility === 'visible';
  return isShown && !element.closest('[inert], :disabled');
}

/**
 * Finds the place for the focus that was at the beginning of a way: the same element, what has replaced it, or what is
 * nearest after or before it. After a command, or if a whole page is gone or nothing is near, that is the beginning of the
 * view, where the space bar asks for the next problem.
 */
export function placeOn(way: Way): HTMLElement | null {
  if (way[0] && isInReach(way[0].element)) return way[0].element;
  const isCommand = way.some(({ element }) => element.matches(COMMANDS));
  for (const [i, { element: part }] of isCommand ? [] : way.entries()) {
    if (way[i - 1]?.element.querySelector('h1')) break;
    const old = way.slice(0, i).reduceRight((place: Element, { element, index }) => {
      const others = place.children;
      return element.isConnected ? element : (others[Math.min(index, others.length - 1)] ?? place);
    }, part);
    const stops = tabStops(part).filter((stop) => !stop.matches(TEXT_FIELDS));
    const isNext = (stop: Element) =>
      stop === old || old.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING;
    const near = stops.find(isNext) ?? stops.at(-1);
    if (near) return near;
    if (part.matches(BOUNDS)) break;
  }
  const view = document.querySelector('main');
  const start = [...(view?.querySelectorAll('h1') ?? [])].find(isInReach) ?? view; // a new view may still be loading
  if (start) start.tabIndex = -1;
  return start;
}

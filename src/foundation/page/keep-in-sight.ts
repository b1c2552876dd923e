import { onEnd } from '../lifetime.ts';

/** If the text has scrolled this recently, it is probably still moving. A correction would stop it under the finger. */
const SCROLLING_MS = 100;

/** Where the user has scrolled to: the first block in sight, and its distance from the top of the visible part. */
interface Place {
  readonly block: Element;
  readonly distance: number;
  readonly reachedAt: number;
  /** The scroll position. It changes when the text above the block grows. */
  scrollTop: number;
}

/**
 * Keeps what the user reads in sight while the text above it changes its height: a book's pages are filled little by
 * little, boards and pictures are drawn late, and the device is turned. Only Safari needs this, other browsers do it by
 * themselves. `text` is the element that scrolls.
 */
export function keepInSight(text: HTMLElement, life: AbortSignal): void {
  if (CSS.supports('overflow-anchor', 'auto')) return;
  let place: Place | undefined;
  const distanceOf = (block: Element) => block.getBoundingClientRect().top - text.getBoundingClientRect().top;
  const growth = new ResizeObserver(() => {
    if (!place?.block.isConnected || performance.now() - place.reachedAt < SCROLLING_MS) return;
    text.scrollTop += Math.round(distanceOf(place.block) - place.distance);
    place.scrollTop = text.scrollTop;
  });
  const scrolled = () => {
    const { scrollTop, firstElementChild: content } = text;
    if (place?.block.isConnected && place.scrollTop === scrollTop) return; // the browser only reports a correction
    const block = firstInSight(text);
    place = block && { block, distance: distanceOf(block), reachedAt: performance.now(), scrollTop };
    growth.disconnect(); // another book may have opened
    if (content) growth.observe(content);
  };
  text.addEventListener('scroll', scrolled, { signal: life, passive: true });
  onEnd(life, () => growth.disconnect());
}

function firstInSight(text: HTMLElement): Element | undefined {
  const { left, top, width } = text.getBoundingClientRect();
  const seen = document.elementsFromPoint(left + width / 2, top + 1);
  const innermost = seen.find((element) => element !== text && text.contains(element) && !isSticky(element));
  return innermost?.closest('.page > *') ?? innermost; // the blocks of a book stay while their content is redrawn
}

const isSticky = (element: Element) => getComputedStyle(element).position === 'sticky';

/**
 * Keeps an editor's text where it is when a script focuses it with `preventScroll`. Safari scrolls to the cursor all the
 * same, and a click would hit what comes there instead.
 */
export function focusInPlace(text: HTMLElement): void {
  text.focus = (options) => {
    const { scrollTop } = text;
    HTMLElement.prototype.focus.call(text, options);
    if (options?.preventScroll) text.scrollTop = scrollTop;
  };
}

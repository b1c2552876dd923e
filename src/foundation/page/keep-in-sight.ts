import { onEnd } from '../lifetime.ts';

/** If the text has scrolled this recently, it is probably still moving. A correction would stop it under the finger. */
const SCROLLING_MS = 100;

/**
 * Keeps what the user reads in sight while the text above it changes its height: a book's pages are filled little by
 * little, boards and pictures are drawn late, and the device is turned. Only Safari needs this, other browsers do it by
 * themselves. `text` is the element that scrolls.
 */
export function keepInSight(text: HTMLElement, life: AbortSignal): void {
  if (CSS.supports('overflow-anchor', 'auto')) return;
  /** The first block in sight, and its distance from the top of the visible part. */
  let first: Element | undefined;
  let distance = 0;
  let scrolledAt = 0;
  /** The scroll position that a correction has set, until the browser reports it. */
  let corrected: number | undefined;
  /** The observed content of `text`. It is another element when another book opens. */
  let content: Element | null = null;
  const distanceOf = (element: Element) => element.getBoundingClientRect().top - text.getBoundingClientRect().top;
  const growth = new ResizeObserver(() => {
    if (!first?.isConnected || performance.now() - scrolledAt < SCROLLING_MS) return;
    const shift = distanceOf(first) - distance;
    if (Math.abs(shift) < 1) return;
    text.scrollTop += shift;
    corrected = text.scrollTop;
  });
  const scrolled = () => {
    const isCorrection = text.scrollTop === corrected;
    corrected = undefined;
    if (isCorrection && first?.isConnected) return; // the text may have grown again, and is then corrected again
    scrolledAt = performance.now();
    const { left, top, width } = text.getBoundingClientRect();
    const seen = document.elementsFromPoint(left + width / 2, top + 1);
    const innermost = seen.find((element) => element !== text && text.contains(element) && !isSticky(element));
    first = innermost?.closest('.page > *') ?? innermost; // the blocks of a book stay while their content is redrawn
    if (first) distance = distanceOf(first);
    if (content === text.firstElementChild) return;
    growth.disconnect();
    content = text.firstElementChild;
    if (content) growth.observe(content);
  };
  text.addEventListener('scroll', scrolled, { signal: life, passive: true });
  onEnd(life, () => growth.disconnect());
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

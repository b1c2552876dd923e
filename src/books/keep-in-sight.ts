import { onEnd } from '../foundation/lifetime.ts';

/** If the text has scrolled this recently, it is probably still moving. A correction would stop it under the finger. */
const SCROLLING_MS = 100;

/**
 * Keeps what the user sees of a book in sight while the text above it grows: the reader fills its pages little by little,
 * games are drawn late, and so are pictures. Only Safari needs this, other browsers do it by themselves.
 */
export function keepInSight(text: HTMLElement, life: AbortSignal): void {
  if (CSS.supports('overflow-anchor', 'auto')) return;
  /** The first block in sight, and its distance from the top of the visible part. */
  let first: Element | undefined;
  let distance = 0;
  let scrolledAt = 0;
  /** The scroll position that a correction has set, until the browser reports it. */
  let corrected: number | undefined;
  /** The observed content. It is another element when another book opens. */
  let book: Element | null = null;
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
    const innermost = seen.find((element) => element !== text && text.contains(element));
    first = innermost?.closest('.page > *') ?? innermost;
    if (first) distance = distanceOf(first);
    if (book === text.firstElementChild) return;
    growth.disconnect();
    book = text.firstElementChild;
    if (book) growth.observe(book);
  };
  text.addEventListener('scroll', scrolled, { signal: life, passive: true });
  onEnd(life, () => growth.disconnect());
}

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

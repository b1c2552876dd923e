/** If the page has scrolled this recently, it is probably still moving. */
const SCROLLING_MS = 100;

let scrolledAt = Number.NEGATIVE_INFINITY;
/** The scroll position that the last correction has set. */
let corrected: number | undefined;
/** The lists whose rows are changing. */
const changing = new Set<Element>();

addEventListener(
  'scroll',
  ({ target, timeStamp }) => {
    if (target instanceof Element && target.scrollTop !== corrected) scrolledAt = timeStamp;
  },
  { capture: true, passive: true },
);

/**
 * Keeps the visible rows of `list` where they are when rows above them are added or removed. Call it before the change.
 * Only Safari needs this, other browsers do it by themselves.
 */
export function keepInPlace(list: Element): void {
  if (CSS.supports('overflow-anchor', 'auto')) return;
  const page = list.closest('.ov-main');
  if (!page?.scrollTop || changing.has(list)) return;
  // A correction would stop the page under the user's finger, and nobody aims at a row while it moves.
  if (performance.now() - scrolledAt < SCROLLING_MS) return;
  const start = page.getBoundingClientRect().top;
  const rows = [...list.children].map((row) => ({ row, top: row.getBoundingClientRect().top }));
  changing.add(list);
  // Corrects once for all changes of a frame, because each correction makes the browser lay out the page.
  queueMicrotask(() => {
    changing.delete(list);
    const first = rows.find(({ row, top }) => top >= start && row.isConnected);
    const shift = first ? first.row.getBoundingClientRect().top - first.top : 0;
    if (!shift) return;
    page.scrollTop += shift;
    corrected = page.scrollTop;
  });
}

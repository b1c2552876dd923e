import type { Locator, Page } from 'playwright';

interface Point {
  x: number;
  y: number;
}

/** What the fingers on a screen can do. */
export type TouchType = 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel';

/** The place of an element, as soon as it shows. */
export async function boxOf(element: Locator): Promise<Point & { width: number; height: number }> {
  await element.waitFor();
  const box = await element.boundingBox();
  if (!box) throw new Error(`${element} doesn't show any more`);
  return box;
}

/** The point at which a finger taps an element. */
export async function middleOf(element: Locator): Promise<Point> {
  const { x, y, width, height } = await boxOf(element);
  return { x: x + width / 2, y: y + height / 2 };
}

/**
 * Sends real touch events, so that fingers can also rest and move. `points` are the places of all fingers that are down
 * after the event.
 */
export async function fingersOn(page: Page): Promise<(type: TouchType, ...points: Point[]) => Promise<void>> {
  const screen = await page.context().newCDPSession(page);
  return async (type, ...points) => {
    await screen.send('Input.dispatchTouchEvent', { type, touchPoints: points.map((point, id) => ({ ...point, id })) });
  };
}

/** Whether a finger finds the element itself at its middle: nothing cuts it off or covers it. */
export function isInReach(element: Locator): Promise<boolean> {
  return element.evaluate((node) => {
    const { x, y, width, height } = node.getBoundingClientRect();
    return node.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  });
}

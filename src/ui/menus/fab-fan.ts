import { type FabShape, fabOffset } from './fab-layout.ts';

const EASE = 'cubic-bezier(0.165, 0.840, 0.440, 1.000)';
const SWING = 'cubic-bezier(0.935, 0.000, 0.340, 1.330)';
/** The distance between open items and the window's edges. */
const EDGE_PX = 4;
const SCROLLS = 'ov-fab-menu-scrolls';

/** Whether an item takes a place in the fan. Its owner may hide it by a class or by a rule of the style sheet. */
export function isShown(item: HTMLElement): boolean {
  return item.offsetWidth > 0;
}

/** Moves the items of a floating menu to their places, and keeps all of them within reach. */
export function spreadItems(menu: HTMLElement, items: HTMLElement[], shape: FabShape): void {
  const { layout, scale } = shape;
  menu.classList.remove(SCROLLS);
  menu.style.removeProperty('--ov-fab-shift');
  const places = items.filter(isShown).map((item, i, shown) => {
    const { x, y } = fabOffset(shape, i, shown.length, { width: item.clientWidth, height: item.clientHeight });
    // An item grows around its origin and moves by the scaled offset.
    const origin = Number.parseFloat(getComputedStyle(item).transformOrigin);
    const left = item.offsetLeft + origin + scale * (x - origin);
    const bottom = item.offsetTop + item.offsetHeight / 2 + scale * (y + item.offsetHeight / 2);
    return {
      item,
      x,
      y,
      left,
      right: left + scale * item.offsetWidth,
      top: bottom - scale * item.offsetHeight,
      bottom,
    };
  });
  if (layout === 'grid-above') makeRoomAbove(menu, -Math.min(0, ...places.map((place) => place.top)));
  keepInReach(menu, places, layout === 'down');
  for (const [i, { item, x, y }] of places.entries()) {
    item.style.transitionTimingFunction = layout === 'rotary' ? SWING : EASE;
    item.style.transitionDuration = `${40 + 45 * (i + 1)}ms`;
    item.style.transform = `scale(${scale}, ${scale}) translate3d(${x}px, ${y}px, 0)`;
  }
}

/** Moves the items back behind the menu's button. */
export function foldItems(menu: HTMLElement, items: HTMLElement[]): void {
  menu.classList.remove(SCROLLS);
  for (const { style } of items) {
    style.transitionTimingFunction = 'ease-out';
    style.transitionDuration = '200ms';
    style.transform = 'translate3d(0, 0, 0)';
  }
}

/** Scrolls the containers that would cut off the upper items, such as a move list. */
function makeRoomAbove(menu: HTMLElement, height: number): void {
  menu.style.scrollMarginTop = `${height + EDGE_PX}px`;
  menu.scrollIntoView({ block: 'nearest' });
}

/** What cuts off the items at its sides. The app's views and the web site's pages end before a notch. */
const FRAMES = '.ov-dialog-body, mobile-ui, site-page';

/** Moves all items sideways, out of what a frame cuts off. Makes a list that is too long scroll. */
function keepInReach(menu: HTMLElement, places: Record<'left' | 'right' | 'bottom', number>[], isList: boolean): void {
  const { x, y } = menu.getBoundingClientRect();
  const left = x + Math.min(...places.map((place) => place.left));
  const right = x + Math.max(...places.map((place) => place.right));
  const bottom = y + Math.max(...places.map((place) => place.bottom));
  const room = (menu.closest(FRAMES) ?? document.documentElement).getBoundingClientRect();
  const shift = Math.max(room.left + EDGE_PX - left, Math.min(0, room.right - EDGE_PX - right));
  menu.style.setProperty('--ov-fab-shift', `${shift}px`);
  menu.style.setProperty('--ov-fab-x', `${x}px`);
  menu.style.setProperty('--ov-fab-y', `${y}px`);
  // Only in the upper half of the window. Further down there is too little room, and the page itself scrolls.
  menu.classList.toggle(SCROLLS, isList && y < window.innerHeight / 2 && bottom > window.innerHeight - EDGE_PX);
}

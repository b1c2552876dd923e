import { isInReach, placeOn, type Way, wayTo } from './lost-focus.ts';
import { parentOf } from './parent-of.ts';

/** A press this soon after the focus has moved by itself is still meant for the old place. */
const UNSEEN_MS = 400;

/**
 * Gives the focus a new place when the element that has it is removed, hidden or disabled. Otherwise, a screen reader would
 * begin again at the top of the page. But if the user has clicked or tapped the element, the focus goes nowhere: nobody
 * would see it at the new place, where the space bar would press a button instead of asking for the next problem.
 */
export function keepFocus(): void {
  /** Leads to the element that has the focus. */
  let way: Way = [];
  /** Whether the browser marks that element. After a click or tap, it marks only text fields. */
  let isMarked = false;
  /** Where the focus has moved by itself, until the user presses a key there. */
  let place: HTMLElement | null | undefined;
  let movedAt = 0;
  const check = () => {
    if (document.activeElement !== document.body || !way[0]) return;
    const isLeft = !isMarked || isInReach(way[0].element); // for instance, to close a phone's keyboard
    place = isLeft ? way.find(({ element }) => element.ariaModal)?.element : placeOn(way);
    way = [];
    movedAt = performance.now();
    place?.focus({ preventScroll: true });
  };
  const checkLater = () => requestAnimationFrame(check); // its owner may have a better place
  const removals = new MutationObserver(checkLater); // only Chrome fires "focusout" for a removed element
  document.addEventListener('focusout', checkLater);
  const follow = () => {
    way = wayTo(document.activeElement);
    isMarked = way[0]?.element.matches(':focus-visible') === true;
    removals.disconnect();
    for (const { element } of way) removals.observe(parentOf(element) as Element, { childList: true });
  };
  follow();
  document.addEventListener('focusin', follow);
  const pressed = (event: KeyboardEvent) => {
    if (event.target !== place || !/^(Enter| )$/.test(event.key)) return;
    const isUnseen = event.repeat || event.timeStamp - movedAt < UNSEEN_MS;
    // In the heading, there is nothing to press: the key is for the whole page.
    if (!isUnseen || place?.matches('h1')) place = undefined;
    else {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  window.addEventListener('keydown', pressed, true);
}

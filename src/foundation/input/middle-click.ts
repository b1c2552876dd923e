import type { DelegatedEvent, EventDelegator } from './delegator.ts';

/** Calls `clicked` when the middle button of a mouse clicks a descendant that matches the selector. */
export function onMiddleClick(
  events: EventDelegator,
  root: Element,
  selector: string,
  clicked: (click: DelegatedEvent<'auxclick'>) => void,
): void {
  events.delegate(root, 'mousedown', selector, (press) => {
    if (press.button === 1) press.preventDefault(); // on Windows, it would begin to scroll the page, and no click would follow
  });
  events.delegate(root, 'auxclick', selector, (click) => {
    if (click.button === 1) clicked(click);
  });
}

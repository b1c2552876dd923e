const SCROLL_KEYS = ['PageUp', 'PageDown', 'Home', 'End', 'ArrowUp', 'ArrowDown', ' '];

/**
 * Lets the keys scroll a page or a dialog that has just opened. By themselves, browsers scroll only the window, which is
 * never longer than the screen here, and what lies around the focus or the last click.
 */
export function scrollByKeys(): void {
  document.addEventListener('keydown', ({ key, target, defaultPrevented }) => {
    const page = target as HTMLElement;
    if (defaultPrevented || !SCROLL_KEYS.includes(key)) return;
    if (!page.matches('body, main, h1, ov-dialog') || hasClickedText(page)) return;
    const scroller = scrollerOf(page);
    if (!scroller || scroller.isContentEditable) return; // a blank would go into the text
    scroller.tabIndex = -1;
    scroller.classList.add('ov-scrolled-by-keys');
    scroller.focus({ preventScroll: true });
  });
}

/** Whether the user has clicked into a text of the page that is still in sight. Then the keys scroll the part around it. */
function hasClickedText(page: Element): boolean {
  return page === document.body && Boolean(getSelection()?.anchorNode?.parentElement?.checkVisibility());
}

/** The largest part of a page that scrolls, if it lies in the middle of the window. */
function scrollerOf(page: Element): HTMLElement | undefined {
  let scroller: HTMLElement | undefined;
  let part = document.elementFromPoint(window.innerWidth / 2, window.innerHeight / 2);
  for (; part instanceof HTMLElement && part !== page; part = part.parentElement) {
    const { overflowY } = getComputedStyle(part);
    if (part.scrollHeight > part.clientHeight && /auto|scroll/.test(overflowY)) scroller = part;
  }
  return scroller;
}

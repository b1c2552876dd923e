const BESIDE = 'ov-beside-board';
const BELOW = 'ov-below-board';
/** With less room beside the board, the form is below it. */
const MIN_WIDTH_PX = 140;
/** Longer than a click. A form that disappears at its press would move the pressed button away. */
const LEAVING_MS = 300;

/**
 * While the form for typed moves has the focus, places it where it covers no square: beside the board or below it.
 */
export function placeMoveEntry(board: HTMLElement, signal: AbortSignal): void {
  const holder = board.querySelector('.ov-board-accessibility-move-input') as HTMLElement;
  let leaving: ReturnType<typeof setTimeout> | undefined;
  const hide = () => holder.classList.remove(BESIDE, BELOW);
  const place = () => {
    clearTimeout(leaving);
    if (holder.matches(`.${BESIDE}, .${BELOW}, .ov-voiceover *`)) return;
    const room = rightEdge(board) - board.getBoundingClientRect().right;
    holder.style.setProperty('--ov-room', `${room}px`);
    holder.classList.add(room < MIN_WIDTH_PX ? BELOW : BESIDE);
  };
  const resized = () => {
    hide();
    if (holder.contains(document.activeElement)) place();
  };
  const left = () => {
    leaving = setTimeout(hide, LEAVING_MS);
  };
  holder.addEventListener('focusin', place, { signal });
  holder.addEventListener('focusout', left, { signal });
  window.addEventListener('resize', resized, { signal });
  // A press on a piece leaves the focus where it is. The form would stay open for players who go on with the mouse.
  const pressed = () => holder.querySelector('input')?.blur();
  board.querySelector('.ov-board-squares')?.addEventListener('pointerdown', pressed, { signal });
  // In Safari, a pressed button doesn't take the focus, and the field would lose it.
  holder.querySelector('button')?.addEventListener('mousedown', (press) => press.preventDefault(), { signal });
}

/** How far to the right the surroundings of an element can be seen, in pixels of the window. */
function rightEdge(element: Element): number {
  const parent = element.parentElement;
  if (!parent) return window.innerWidth;
  const isCut = getComputedStyle(parent).overflowX !== 'visible';
  return Math.min(rightEdge(parent), isCut ? parent.getBoundingClientRect().right : Number.POSITIVE_INFINITY);
}

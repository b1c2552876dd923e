import { hasStrayed } from '../../foundation/input/tap.ts';

interface Slide {
  /** Called with the distance in pixels from the press to the pointer, negative to the left. */
  moved(distance: number): void;
  /** Called at the end. `counts` is false if the finger did something else, such as scroll: restore the old value. */
  ended(counts: boolean): void;
}

/**
 * Follows a press on a slider's track until it ends, or `life` does. The track needs `touch-action: pan-y`: the browser
 * then cancels the press as soon as the page scrolls, and never while the finger moves sideways.
 */
export function followSlide(press: PointerEvent, { moved, ended }: Slide, life: AbortSignal): void {
  const slide = new AbortController();
  const { signal } = slide;
  let isSideways = false;
  const follow = (event: PointerEvent) => {
    if (event.pointerId !== press.pointerId) return;
    const x = event.clientX - press.clientX;
    isSideways ||= Math.abs(x) > Math.abs(event.clientY - press.clientY);
    const isTap = event.type === 'pointerup' && !hasStrayed(press, event);
    const counts = event.type !== 'pointercancel' && (isSideways || isTap);
    if (counts) moved(x);
    if (event.type === 'pointermove') return;
    slide.abort();
    ended(counts);
  };
  life.addEventListener('abort', () => slide.abort(), { signal });
  for (const type of ['pointermove', 'pointerup', 'pointercancel'] as const) {
    document.addEventListener(type, follow, { signal, capture: true });
  }
}

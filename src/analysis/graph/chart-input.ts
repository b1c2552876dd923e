import { hasStrayed } from '../../foundation/input/tap.ts';

/** What the player's finger, mouse and keys ask of a chart. A place is counted across the page. */
interface ChartHandlers {
  tapped(clientX: number): void;
  /** The finger goes along the chart. Told once a frame, however fast it is. */
  slid(clientX: number): void;
  /** A mouse rests there. */
  hovered(clientX: number): void;
  /** So many moves on, or back when it is below zero; to either end when it is infinite. */
  stepped(steps: number): void;
}

/** How far the keys of a slider go. */
const STEPS: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowDown: -1,
  ArrowRight: 1,
  ArrowUp: 1,
  PageDown: -10,
  PageUp: 10,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};
/** Pixels across after which a press becomes a slide. */
const START_PX = 4;

/**
 * Lets the player go along a chart until `life` ends. The chart's style leaves upright moves of a finger to the browser
 * (`touch-action: pan-y`): it then scrolls the page, and tells here that the finger is gone.
 */
export function listenToChart(chart: HTMLElement, handlers: ChartHandlers, life: AbortSignal): void {
  let press: PointerEvent | undefined;
  let isSliding = false;
  let latest = 0;
  let isFrameAsked = false;

  const slide = (clientX: number) => {
    latest = clientX;
    if (isFrameAsked) return;
    isFrameAsked = true;
    requestAnimationFrame(() => {
      isFrameAsked = false;
      if (!life.aborted) handlers.slid(latest);
    });
  };
  const pressed = (event: PointerEvent) => {
    if (event.button !== 0 || !event.isPrimary) return;
    press = event;
    isSliding = false;
  };
  const moved = (event: PointerEvent) => {
    if (event.pointerId !== press?.pointerId) {
      if (event.pointerType === 'mouse') handlers.hovered(event.clientX);
      return;
    }
    const across = Math.abs(event.clientX - press.clientX);
    if (!isSliding && across >= START_PX && across >= Math.abs(event.clientY - press.clientY)) {
      isSliding = true;
      chart.setPointerCapture(event.pointerId);
    }
    if (isSliding) slide(event.clientX);
  };
  const released = (event: PointerEvent) => {
    if (event.pointerId !== press?.pointerId) return;
    if (event.type === 'pointerup' && !isSliding && !hasStrayed(press, event)) handlers.tapped(event.clientX);
    press = undefined;
  };
  const typed = (event: KeyboardEvent) => {
    const steps = STEPS[event.key];
    if (!steps || event.shiftKey || event.altKey || event.ctrlKey || event.metaKey) return;
    event.preventDefault(); // else the board's own keys make a step, too
    handlers.stepped(steps);
  };

  const options = { signal: life };
  chart.addEventListener('pointerdown', pressed, options);
  chart.addEventListener('pointermove', moved, options);
  chart.addEventListener('pointerup', released, options);
  chart.addEventListener('pointercancel', released, options);
  chart.addEventListener('keydown', typed, options);
}

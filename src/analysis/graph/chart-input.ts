import { hasStrayed } from '../../foundation/input/tap.ts';

/** Called for touches, the mouse and keys on a chart. `clientX` is that of the event. */
interface ChartHandlers {
  tapped(clientX: number): void;
  /** Called while a finger slides along the chart, at most once per frame. */
  slid(clientX: number): void;
  /** Called when the mouse moves over the chart. */
  hovered(clientX: number): void;
  /**
   * Called for keys. `steps` is the number of moves forward, or backward if negative. Infinite values mean the ends.
   */
  stepped(steps: number): void;
}

/** The steps for each key. */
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
/** The horizontal distance after which a press becomes a slide. */
const START_PX = 4;

/**
 * Listens to touches, the mouse and keys on a chart until `life` ends. The chart's style leaves vertical movements to
 * the browser (`touch-action: pan-y`): it then scrolls the page, and fires "pointercancel" here.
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
    event.preventDefault(); // otherwise the board's own keys make a step, too
    handlers.stepped(steps);
  };

  const options = { signal: life };
  chart.addEventListener('pointerdown', pressed, options);
  chart.addEventListener('pointermove', moved, options);
  chart.addEventListener('pointerup', released, options);
  chart.addEventListener('pointercancel', released, options);
  chart.addEventListener('keydown', typed, options);
}

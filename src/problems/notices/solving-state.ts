import { EventAggregator } from '../../foundation/events.ts';
import { listen, onEnd } from '../../foundation/lifetime.ts';
import { batched } from '../../foundation/util/timing.ts';

/** What a screen says about its user. */
export interface SolvingState {
  /** Whether the user is solving, or playing against the clock. Then no dialog may cover the board. */
  isSolving: boolean;
  /** Whether the user has no time for a notice either. */
  isBusy: boolean;
}

const screens = new Map<Element, () => SolvingState>();
const hub = new EventAggregator<{ changed: undefined; interrupted: undefined }>();
const sight = new ResizeObserver(() => solvingChanged()); // in a hidden view, a place has no size

/** Adds a screen until `life` ends. Its state counts while `place` is visible. */
export function addSolver(place: Element, stateOf: () => SolvingState, life: AbortSignal): void {
  screens.set(place, stateOf);
  sight.observe(place);
  onEnd(life, () => {
    screens.delete(place);
    sight.unobserve(place);
    solvingChanged();
  });
}

/** Call this when the state of a screen has changed. */
export function solvingChanged(): void {
  hub.fire('changed');
}

/** Whether the user is solving on a visible screen. */
export const isSolving = (): boolean => isAnywhere('isSolving');

/** Whether the user of a visible screen has no time for a notice. */
export const isBusySolving = (): boolean => isAnywhere('isBusy');

function isAnywhere(state: keyof SolvingState): boolean {
  return [...screens].some(([place, stateOf]) => stateOf()[state] && place.checkVisibility());
}

/** Calls `changed` when the results of the functions above may have changed, until `life` ends. */
export function followSolving(changed: () => void, life: AbortSignal): void {
  listen(hub, 'changed', batched(changed, life), life);
}

/** Call it before the app takes users away from what they are doing, as to a game that begins. */
export function interruptSolving(): void {
  hub.fire('interrupted');
}

/** Calls `interrupted` when the app takes the user away from `place`, until `life` ends. */
export function onInterruption(place: Element, interrupted: () => void, life: AbortSignal): void {
  const check = () => {
    if (place.checkVisibility()) interrupted();
  };
  listen(hub, 'interrupted', check, life);
}

import { roundDecimal } from '../../foundation/util/numbers.ts';

/** How the values below `max` are rounded, and in which units they are shown. */
export interface RoundLevel {
  max?: number;
  /** A negative step is a number of decimals. */
  roundTo: number;
  /** How much one of the `units` is worth. */
  outputRoundTo?: number;
  units?: string;
}

/** The values along a slider's track. */
export interface Scale {
  minValue: number;
  maxValue: number;
  /** The step of the values; 0 for none. */
  roundTo: number;
  /** Takes the place of `roundTo`. */
  roundLevels?: RoundLevel[];
  /** The values follow a curve with the exponent `powerFactor`. */
  powerScale?: boolean;
  powerFactor?: number;
}

/** The value at a share of the track's width. Beyond an end, it is the value of that end. */
export function valueAt(scale: Scale, share: number): number {
  return scale.minValue + (scale.maxValue - scale.minValue) * onTrack(share) ** exponent(scale);
}

/** Where a value lies on the track, from 0 to 1. */
export function shareOf(scale: Scale, value: number): number {
  return onTrack((value - scale.minValue) / (scale.maxValue - scale.minValue)) ** (1 / exponent(scale));
}

/** The level for a value; undefined on a scale without levels. */
export function levelOf({ roundLevels }: Scale, value: number): RoundLevel | undefined {
  return roundLevels?.find(({ max }) => max !== undefined && max > value) ?? roundLevels?.at(-1);
}

/** The step of the scale that is nearest to a value; halves go up. */
export function nearestStep(scale: Scale, value: number): number {
  const step = levelOf(scale, value)?.roundTo ?? scale.roundTo;
  if (!step) return value;
  if (step < 0) return roundDecimal(value, -step);
  // Divides by 1 / step: 3 * 0.1 would give 0.30000000000000004.
  return step < 1 ? Math.round(value * (1 / step)) / (1 / step) : Math.round(value / step) * step;
}

function exponent({ powerScale, powerFactor }: Scale): number {
  return (powerScale && powerFactor) || 1;
}

function onTrack(share: number): number {
  return Math.min(1, Math.max(0, share || 0));
}

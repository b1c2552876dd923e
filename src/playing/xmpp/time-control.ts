import type { TimeControl } from '../../chess/time-util.ts';
import { readNumber } from './stanza.ts';

/** A time control in the service's format, in seconds. A missing field means 0. */
export interface TimeFields {
  init_time?: number;
  per_move_time?: number;
  max_time?: number;
}

/** Reads the time control of a game or a seek. */
export function readTimeControl(element: Element): TimeControl {
  const read = (name: keyof TimeFields) => readNumber(element, name);
  return { start: read('init_time'), inc: read('per_move_time'), max: read('max_time') };
}

export function fromTimeFields({ init_time = 0, per_move_time = 0, max_time = 0 }: TimeFields): TimeControl {
  return { start: init_time, inc: per_move_time, max: max_time };
}

export function toTimeFields({ start, inc, max }: TimeControl): TimeFields {
  return { init_time: start, per_move_time: inc, ...(max > 0 && { max_time: max }) };
}

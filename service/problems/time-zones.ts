import { DAY } from '../../src/foundation/time/units.ts';
import type { Session } from '../accounts/sessions.ts';
import { LocalDays } from '../stats/days.ts';
import type { Solver } from './solvers.ts';

/** The longest name of a time zone, in characters. */
const MAX_ZONE_LENGTH = 50;
const MAX_DEVICES = 10;
/** A device that wasn't used for longer no longer counts. */
const USED_DAYS = 7;

/**
 * Notes where a device of the solver is. Devices can disagree: some browsers hide their time zone and tell another. Then
 * the westernmost one counts. On the others, the next day begins earlier, and whoever changes between them in the evening
 * would be active on two days.
 */
export function noteTimeZone(solver: Solver, { device }: Pick<Session, 'device'>, timeZone: unknown): void {
  if (typeof timeZone !== 'string') return;
  const told = { device, timeZone: timeZone.slice(0, MAX_ZONE_LENGTH), day: Math.floor(Date.now() / DAY) };
  const known = solver.devices ?? [];
  if (known.some((each) => each.device === device && each.timeZone === told.timeZone && each.day === told.day)) return;
  const others = known.filter((each) => each.device !== device && Math.abs(told.day - each.day) <= USED_DAYS);
  const devices = [...others, told].slice(-MAX_DEVICES);
  const clockTime = (each: typeof told) => new LocalDays(each).wallTime(Date.now());
  solver.devices = devices;
  solver.timeZone = devices.reduce((a, b) => (clockTime(b) < clockTime(a) ? b : a)).timeZone;
}

import { BLACK, type Colour, WHITE } from '../../../chess/piece.ts';
import { readNumber } from '../../../foundation/i18n/read-number.ts';
import type { FormValues } from '../../../ui/form/form-values.ts';

/** How to annotate a game. */
export interface AnnotationSettings {
  /** The depth for each position, in plies. */
  depth?: number;
  /** Seconds for each position. */
  time?: number;
  /** The maximum number of half-moves in an inserted line. */
  maxLength?: number;
  /** How much worse than the best line a move must be for that line to be inserted, in pawns. */
  threshold: number;
  /** Judge only the moves of this side. */
  colour?: Colour;
  /** Write a score to every judged move. */
  scoresAll: boolean;
  /** End the run after its first move. */
  isOnlyFirst?: boolean;
}

const DEFAULT_TIME = '00:05';
const DEFAULT_THRESHOLD = 0.3;
const COLOURS: Partial<Record<string, Colour>> = { white: WHITE, black: BLACK };

/** Reads the fields of the annotate dialog. Empty fields are undefined. Invalid limits are left out. */
export function readSettings(values: FormValues): AnnotationSettings {
  const text = (name: string) => String(values[name] ?? '').trim();
  const whole = (name: string) => Math.trunc(readNumber(text(name)) ?? 0);
  const limits = {
    depth: whole('depth'),
    time: readTime(text('time') || DEFAULT_TIME),
    maxLength: whole('maxLength'),
  };
  const threshold = readNumber(text('outputThreshold'));
  const colour = COLOURS[text('movesToEval')];
  return {
    ...Object.fromEntries(Object.entries(limits).filter(([, limit]) => limit > 0)),
    threshold: threshold ?? DEFAULT_THRESHOLD,
    ...(colour !== undefined && { colour }),
    scoresAll: Boolean(values.evalEveryMove),
  };
}

/** Reads "90" or "1:30" as seconds; NaN for anything else. */
function readTime(text: string): number {
  const [first, second, ...more] = text.split(':').map((part) => readNumber(part || '0') ?? Number.NaN);
  if (more.length > 0 || first === undefined) return Number.NaN;
  return second === undefined ? first : 60 * first + second;
}

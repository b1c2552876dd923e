import { BLACK, type Colour, WHITE } from '../../../chess/piece.ts';
import { readNumber } from '../../../foundation/i18n/number-text.ts';
import type { FormValues } from '../../../ui/form/form-values.ts';

/** How to annotate a game. */
export interface AnnotationSettings {
  /** In plies, for each position. */
  depth?: number;
  /** Seconds for each position. */
  time?: number;
  /** The most half moves of an inserted line. */
  maxLength?: number;
  /** In pawns: how much worse than the best line a move must be, before that line is inserted. */
  threshold: number;
  /** The only side whose moves are judged. */
  colour?: Colour;
  /** Every judged move gets its score. */
  scoresAll: boolean;
  /** The run ends after its first move. */
  isOnlyFirst?: boolean;
}

const DEFAULT_TIME = '00:05';
const DEFAULT_THRESHOLD = 0.3;
const COLOURS: Partial<Record<string, Colour>> = { white: WHITE, black: BLACK };

/** Reads the fields of the annotate dialog, of which empty ones are absent. Limits that make no sense are none. */
export function readSettings(values: FormValues): AnnotationSettings {
  const text = (name: string) => String(values[name] ?? '').trim();
  const limits = {
    depth: Number.parseInt(text('depth'), 10),
    time: readTime(text('time') || DEFAULT_TIME),
    maxLength: Number.parseInt(text('maxLength'), 10),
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

/** "90" and "1:30" in seconds; no number for anything else. */
function readTime(text: string): number {
  const [first, second, ...more] = text.split(':').map((part) => readNumber(part || '0') ?? Number.NaN);
  if (more.length > 0 || first === undefined) return Number.NaN;
  return second === undefined ? first : 60 * first + second;
}

import { setTimeout as pause } from 'node:timers/promises';
import { PAWN, PROMOTION_PIECES, QUEEN, ROOK } from '../../src/chess/piece.ts';
import { BLACK_MAN, typeOf } from '../../src/chess/rules/squares.ts';
import { DRAWN, EndgameTable, IMPOSSIBLE, type Side, type Value } from './endgame-table.ts';
import { areNeighbours } from './men.ts';

/** The men of an ending beside the kings, in any order. */
export type Men = readonly number[];

/** Which table an ending uses, and how. */
interface Entry {
  table: EndgameTable;
  /** Whether the table has the colours exchanged. */
  isTurned: boolean;
  /** Whether the table has the two men in the other order. */
  isSwapped: boolean;
}

/** For how long others may have to wait while a table is made. */
const SLICE_MS = 8;

/** A table that is being made. */
interface Job {
  steps: Generator<void>;
  finish(): void;
}

const entries: (Entry | undefined)[] = [];
const making = new Map<number, Promise<void>>();
const jobs: Job[] = [];
let isWorking = false;

const keyOf = ([first = 0, second = 0]: Men) => first * 16 + second;
const turned = (men: Men) => men.map((code) => code ^ BLACK_MAN);
const swapped = (men: Men) => [...men].reverse();

/** Whether an ending has a table. With a pawn and another man, this must be an enemy queen or rook. */
export function isKnown(men: Men): boolean {
  const pawn = men.find((code) => typeOf(code) === PAWN);
  if (men.length < 2 || pawn === undefined) return men.length <= 2;
  const fighter = men.find((code) => typeOf(code) === QUEEN || typeOf(code) === ROOK);
  return men.length === 2 && fighter !== undefined && fighter >> 3 !== pawn >> 3;
}

export const isReady = (men: Men): boolean => men.length === 0 || entries[keyOf(men)] !== undefined;

/**
 * Makes the table of an ending, after those of all endings that it can turn into. With two men this takes seconds, but
 * others are served meanwhile. It doesn't keep the process from ending.
 */
export function prepare(men: Men): Promise<void> {
  if (isReady(men)) return Promise.resolve();
  const key = Math.min(...[men, turned(men), swapped(men), swapped(turned(men))].map(keyOf));
  const made = making.get(key) ?? make(men);
  making.set(key, made);
  return made;
}

async function make(men: Men): Promise<void> {
  for (const next of followers(men)) await prepare(next);
  const table = new EndgameTable(men, lookUp);
  await new Promise<void>((finish) => {
    jobs.push({ steps: table.make(), finish });
    if (!isWorking) void work();
  });
  for (const isTurned of [true, false]) {
    const named = isTurned ? turned(men) : men;
    entries[keyOf(swapped(named))] = { table, isTurned, isSwapped: true };
    entries[keyOf(named)] = { table, isTurned, isSwapped: false };
  }
}

/** Works on one table at a time: the one that was asked for last, because somebody may be waiting for it. */
async function work(): Promise<void> {
  isWorking = true;
  for (let job = jobs.at(-1); job; job = jobs.at(-1)) {
    const end = performance.now() + SLICE_MS;
    let isDone = false;
    while (!isDone && performance.now() < end) isDone = job.steps.next().done === true;
    if (isDone) {
      jobs.pop();
      job.finish();
    }
    await pause(1, undefined, { ref: false });
  }
  isWorking = false;
}

/** The endings that can follow when a man is captured or a pawn promotes. */
function followers(men: Men): Men[] {
  const afterCaptures = men.length === 2 ? men.map((code) => [code]) : [];
  const afterPromotions = men.flatMap((code, i) =>
    typeOf(code) === PAWN ? PROMOTION_PIECES.map((type) => men.with(i, code - PAWN + type)) : [],
  );
  return [...afterCaptures, ...afterPromotions];
}

/** The value of a position whose table is ready. `squares` begins with the white king's and the black king's. */
export function lookUp(men: Men, squares: readonly number[], toMove: Side): Value {
  const [white = 0, black = 0, first = 0, second = 0] = squares;
  if (men.length === 0) return areNeighbours(white, black) ? IMPOSSIBLE : DRAWN;
  const entry = entries[keyOf(men)];
  if (!entry) throw new Error(`The table of ${men} is not ready`);
  const others = entry.isSwapped && men.length === 2 ? [second, first] : [first, second];
  if (!entry.isTurned) return entry.table.valueOf([white, black, ...others], toMove);
  const upsideDown = [black, white, ...others].map((square) => square ^ 7);
  return entry.table.valueOf(upsideDown, toMove === 0 ? 1 : 0);
}

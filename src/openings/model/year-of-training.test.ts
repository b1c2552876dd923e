import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Dice, seeded } from '../../chess/test-games.ts';
import { DAY, HOUR } from '../../foundation/time/units.ts';
import type { LearningSocket } from './learning-messages.ts';
import type { RepertoireMoveNode } from './move-node.ts';
import { Repertoire } from './repertoire.ts';
import { largeRecord, restored } from './test-repertoire.ts';

const START = Date.UTC(2030, 0, 1, 18);
const NEW_A_DAY = 10;
const MAX_A_DAY = 150;
const SUMMER_TIME = { from: 90, to: 300 };
const HOLIDAY = { from: 180, to: 194 };
/** On this day the phone's clock, which was a day ahead, is set right in the middle of the training. */
const CLOCK_SET_BACK = 120;
const defaults = { ...Repertoire };
const socket = { send: async () => ({}) } as unknown as LearningSocket;
const isWithin = (day: number, { from, to }: { from: number; to: number }) => day >= from && day < to;

beforeEach(() => void vi.useFakeTimers({ now: START }));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  Object.assign(Repertoire, defaults);
});

/** Somebody who trains six evenings a week, learns ten new moves on each, and forgets some. */
class Learner {
  /** In the order in which they were learnt. */
  readonly learnt: RepertoireMoveNode[] = [];
  /** By day: how many moves waited when the training began. */
  readonly due: number[] = [];
  /** From a right answer until the move was asked again, in ms. */
  readonly rests: number[] = [];
  /** From the time when a move was due until it was asked, in ms. */
  readonly delays: number[] = [];
  readonly moves: readonly RepertoireMoveNode[];
  private readonly _repertoire: Repertoire;
  private readonly _dice: Dice;
  private readonly _places = new Map<string, number>();
  private readonly _lastRight = new Map<RepertoireMoveNode, number>();
  private _now = START;
  private _clockError = DAY;

  constructor(repertoire: Repertoire, dice: Dice) {
    this._repertoire = repertoire;
    this._dice = dice;
    this.moves = repertoire.collectMoves(null, ({ mover }) => mover === repertoire.ourColour);
    const tree = repertoire.getOpeningTreeData();
    tree.traverseTreeAction(tree.getRoot(), ({ id }) => {
      if (!this._places.has(id)) this._places.set(id, this._places.size);
    });
  }

  /** Where moves stand when the lines are read one after the other. */
  placesOf(moves: Iterable<RepertoireMoveNode>): number[] {
    return Array.from(moves, ({ toKey }) => this._places.get(toKey) as number);
  }

  async train(day: number): Promise<void> {
    const repertoire = this._repertoire;
    this._setTime(START + day * DAY - (isWithin(day, SUMMER_TIME) ? HOUR : 0) + this._dice(HOUR));
    repertoire.startTrainingFromPosition(repertoire.startPositionFen);
    const due = this.moves.filter(({ ld }) => ld.scheduledTime !== 0 && ld.scheduledTime <= Date.now());
    this.due[day] = due.length;
    const asked = new Set<RepertoireMoveNode>();
    const enough = Math.min(this.moves.length, this.learnt.length + NEW_A_DAY);
    for (let answers = 0; answers < MAX_A_DAY; answers++) {
      const isDone = repertoire.getNumberScheduled(1).numberScheduled === 0;
      if (isDone && this.learnt.length === enough) break;
      const { moveNode: move, newMove = false } = repertoire.getNextScheduledPosition();
      if (!move) throw new Error('nothing was asked although something is due or new');
      if (newMove) expect(isDone).toBe(true);
      asked.add(move);
      await this._answer(move, newMove);
      if (day === CLOCK_SET_BACK && answers === 20) this._clockError = 0;
      this._setTime(this._now + 8000);
    }
    const inOrder = this.placesOf(due).sort((a, b) => a - b);
    const first = this.placesOf(asked).slice(0, due.length);
    expect(first).toEqual(inOrder.slice(0, first.length));
  }

  private async _answer(move: RepertoireMoveNode, isNew: boolean): Promise<void> {
    const lastRight = this._lastRight.get(move);
    // A move that ends where another line leads, too, is asked in both.
    if (lastRight && !move.treeNode?.transposes) this.rests.push(this._now - lastRight);
    if (isNew) this.learnt.push(move);
    else this.delays.push(Date.now() - move.ld.scheduledTime);
    const isRight = this._dice(100) < (isNew ? 60 : 92);
    await this._repertoire.updateLearnedMove(move.move, isRight, false, socket);
    if (isRight) this._lastRight.set(move, this._now);
    else this._lastRight.delete(move);
  }

  private _setTime(time: number): void {
    this._now = time;
    vi.setSystemTime(time + this._clockError);
  }
}

test('a year with 2,000 moves forgets none, asks none too often, floods no day and keeps the order', async () => {
  // Without it, moves learnt on one day stay together: some days bring four times the usual work.
  Repertoire.DEFAULT_FUZZ_PERCENTAGE = 10;
  const dice = seeded(7);
  vi.spyOn(Math, 'random').mockImplementation(() => dice(10_000) / 10_000);
  const [repertoire] = restored(largeRecord(3400)).getWhiteRepertoires() as [Repertoire];
  const learner = new Learner(repertoire, dice);
  for (let day = 0; day < 365; day++) if (day % 7 !== 6 && !isWithin(day, HOLIDAY)) await learner.train(day);

  const { moves, learnt, due, rests, delays } = learner;
  expect(learnt.length).toBe(moves.length);
  expect(learner.placesOf(learnt)).toEqual(learner.placesOf(learnt).sort((a, b) => a - b));
  expect(Math.max(...delays)).toBeLessThan((HOLIDAY.to - HOLIDAY.from + 10) * DAY);
  expect(Math.min(...rests)).toBeGreaterThan(20 * HOUR);
  expect(Math.max(...moves.map(({ ld }) => ld.totalSeen))).toBeLessThan(52);
  expect(moves.filter(({ ld }) => ld.correctInRow(3) === 3).length).toBeGreaterThan(0.95 * moves.length);
  for (let day = 30; day < 360; day += 30) {
    if (isWithin(HOLIDAY.from, { from: day, to: day + 30 })) continue;
    const month = due
      .slice(day, day + 30)
      .filter(Number.isFinite)
      .sort((a, b) => a - b);
    const [usual = 0, most = 0] = [month[month.length >> 1], month.at(-1)];
    expect(most).toBeLessThan(3 * usual);
  }
});

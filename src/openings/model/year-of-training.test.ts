import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { seeded } from '../../chess/test-games.ts';
import { DAY, HOUR } from '../../foundation/time/units.ts';
import type { LearningSocket } from './learning-messages.ts';
import type { RepertoireMoveNode } from './move-node.ts';
import { Repertoire } from './repertoire.ts';
import { largeRecord, restored } from './test-repertoire.ts';

const START = Date.UTC(2030, 0, 1, 18);
const NEW_A_DAY = 10;
const MOST_A_DAY = 150;
const HOLIDAY = { from: 180, to: 194 };
const defaults = { ...Repertoire };
const socket = { sendQueuedPromise: async () => ({}) } as unknown as LearningSocket;

/** What a learner did on one day. */
interface Day {
  due: number;
  answers: number;
  fresh: number;
}

beforeEach(() => void vi.useFakeTimers({ now: START }));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  Object.assign(Repertoire, defaults);
});

test.each([[-1],[10]])('spread %i', async (spread) => {
  Repertoire.DEFAULT_FUZZ_PERCENTAGE = spread;
  const dice = seeded(7);
  vi.spyOn(Math, 'random').mockImplementation(() => dice(10_000) / 10_000);
  const [repertoire] = restored(largeRecord(3400)).getWhiteRepertoires() as [Repertoire];
  const tree = repertoire.getOpeningTreeData();
  const ranks = new Map<string, number>();
  tree.traverseTreeAction(tree.getRoot(), ({ id, invisibleNode }) => void (invisibleNode || ranks.set(id, ranks.size)));
  const rank = ({ toKey }: RepertoireMoveNode) => ranks.get(toKey) as number;
  const moves = repertoire.collectMoves(null, ({ mover }) => mover === repertoire.ourColour);
  /** What the phone's clock is wrong by. */
  let error = DAY;
  let now = 0;
  const pass = (time: number) => { now = time; vi.setSystemTime(now + error); };
  const days: Day[] = [];
  const rests: number[] = [];
  const late: number[] = [];
  const answered = new Map<RepertoireMoveNode, { at: number; correct: boolean }>();
  const introduced: RepertoireMoveNode[] = [];
  for (let day = 0; day < 365; day++) {
    if (day % 7 === 6 || (day >= HOLIDAY.from && day < HOLIDAY.to)) continue;
    const summerTime = day >= 90 && day < 300 ? HOUR : 0;
    pass(START + day * DAY - summerTime + dice(HOUR));
    repertoire.startTrainingFromPosition(repertoire.startPositionFen);
    const due = moves.filter(({ ld }) => ld.scheduledTime !== 0 && ld.scheduledTime <= Date.now());
    const today: Day = { due: due.length, answers: 0, fresh: 0 };
    const asked = new Set<RepertoireMoveNode>();
    while (today.answers < MOST_A_DAY) {
      const isDone = repertoire.getNumberScheduled().numberScheduled === 0;
      if (isDone && (today.fresh === NEW_A_DAY || introduced.length === moves.length)) break;
      const { moveNode: move, newMove } = repertoire.getNextScheduledPosition();
      if (!move) break;
      if (newMove) { expect(isDone).toBe(true); today.fresh++; introduced.push(move); }
      asked.add(move);
      const last = answered.get(move);
      if (last?.correct && (move.treeNode?.transposes ?? 0) === 0) rests.push(now - last.at);
      if (last) late.push(Date.now() - move.ld.scheduledTime);
      const correct = dice(100) < (newMove ? 60 : 92);
      await repertoire.updateLearnedMove(move.move, correct, false, socket);
      answered.set(move, { at: now, correct });
      today.answers++;
      if (day === 120 && today.answers === 20) error = 0;
      pass(now + 8000);
    }
    const first = [...asked].slice(0, due.length);
    expect(first.map(rank)).toEqual(due.map(rank).sort((a, b) => a - b).slice(0, first.length));
    days.push(today);
  }
  console.log(moves.length, introduced.length, 'due', days.map((d) => d.due).join(' '), '\nanswers', days.map((d) => d.answers).join(' '));
  console.log('rest', Math.min(...rests) / HOUR, 'late', Math.max(...late) / DAY, 'most', Math.max(...moves.map((m) => m.ld.history.length)));
  expect(introduced.map(rank)).toEqual(introduced.map(rank).sort((a, b) => a - b));
});

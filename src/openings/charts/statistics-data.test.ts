/*
 * Compares the statistics charts with counts made independently from the raw records. Seeded dice
 * write an answer history into each move's record before the container is restored from it, so
 * both sides start from the same data. The test then goes through the learning and scheduling
 * charts, the history of all repertoires, the periods and the histograms.
 */
import { expect, test } from 'vitest';
import { BLACK, type Colour, WHITE } from '../../chess/piece.ts';
import { seeded } from '../../chess/test-games.ts';
import { DAY } from '../../foundation/time/units.ts';
import type { MoveRecord } from '../model/records.ts';
import { containerRecord, restored } from '../model/test-repertoire.ts';
import {
  histogramBars,
  historyChart,
  learningChart,
  periodBars,
  schedulingChart,
  toggleUnseen,
} from './statistics-data.ts';

const OPEN = [
  'e4 e5 Nf3 Nc6 Bb5 a6 Ba4 Nf6',
  'e4 e5 Nf3 Nf6 Nxe5 d6 Nf3',
  'e4 c5 Nf3 d6 d4 cxd4 Nxd4',
  'e4 e6 d4 d5 Nc3',
];
const GAMBITS = ['e4 e5 f4 exf4 Nf3 g5', 'e4 e5 Nf3 Nc6 d4 exd4 c3', 'e4 c5 d4 cxd4 c3'];
const SLAV = ['d4 d5 c4 c6 Nf3 Nf6 Nc3 dxc4', 'e4 e5 Nf3 Nc6 Bb5 a6'];

const count = <T>(list: readonly T[], holds: (element: T) => boolean) => list.filter(holds).length;

/** What the player has answered, read from the record itself. */
function answers({ ld }: MoveRecord, now: number) {
  const all = (ld?.history ?? []).map(({ c }) => c);
  // The length of the unbroken run of right answers at the end. For right, wrong, right, right it
  // is 4 - 1 - 1 = 2. Without a wrong answer, `lastIndexOf` gives -1 and the run is the whole
  // list; an empty list gives 0.
  const run = all.length - 1 - all.lastIndexOf(false);
  const wrongRun = all.length - 1 - all.lastIndexOf(true);
  // A move without learning data gets 0 - `now`, which looks long overdue. Counts of due moves
  // must therefore check `isSeen` as well.
  const due = Number(ld?.scheduledTime ?? 0) - now;
  const isOld = due < -7 * DAY && now - Number(ld?.history?.at(-1)?.t) > 30 * DAY;
  return { isSeen: all.length > 0, run, wrongRun, due, times: all.length, isLearnt: run >= 3, isOld };
}

test('the charts count what the player has answered, each move once', () => {
  const record = containerRecord(
    { name: 'Open games', lines: OPEN },
    { name: 'Gambits', lines: GAMBITS },
    { name: 'Slav', colour: BLACK, lines: SLAV },
  );
  const now = Date.now();
  const dice = seeded(5);
  const moves: (MoveRecord & { side: Colour })[] = [];
  for (const { position, moves: own = [] } of record.positions ?? []) {
    // The second field of the position says who is to move, and so whose moves these are.
    const side: Colour = position.split(' ')[1] === 'w' ? WHITE : BLACK;
    for (const move of own) {
      const seen = dice(8);
      const last = now - dice(60) * DAY;
      const history = Array.from({ length: seen }, (_, i) => ({
        c: dice(4) > 0,
        t: last - (seen - 1 - i) * DAY,
        e: null,
      }));
      // The half day keeps due times off the whole-day limits of the periods, so the moment that
      // passes before the charts are made can't push a move into another bar.
      const scheduledTime = now + (dice(90) - 45) * DAY + DAY / 2;
      if (seen > 0) move.ld = { history, firstAdded: 1, totalSeen: seen, scheduledTime };
      moves.push(Object.assign(move, { side }));
    }
  }
  const container = restored(record);
  const summary = container.getSummaryData();
  const expected = (name: string, side: Colour) => {
    // A repertoire's charts count only the moves of its own side, not the opponent's replies.
    const own = moves.filter((move) => move.side === side && move.repertoires.some((entry) => entry.name === name));
    return own.map((move) => answers(move, now));
  };

  const repertoires = [
    ['Open games', WHITE],
    ['Gambits', WHITE],
    ['Slav', BLACK],
  ] as const;
  const learning = toggleUnseen(learningChart(summary.repSummaries));
  const scheduling = toggleUnseen(schedulingChart(summary.repSummaries));
  repertoires.forEach(([name, side], i) => {
    const own = expected(name, side);
    const states = {
      Learning: count(own, ({ isSeen, isLearnt }) => isSeen && !isLearnt),
      Uncertain: count(own, ({ isLearnt, isOld }) => isLearnt && isOld),
      Learnt: count(own, ({ isLearnt, isOld }) => isLearnt && !isOld),
      Unseen: count(own, ({ isSeen }) => !isSeen),
    };
    expect(learning.data[i]).toEqual({ label: name, ...states });
    const due = count(own, (move) => move.isSeen && move.due < 0);
    const future = count(own, (move) => move.isSeen && move.due > 0);
    expect(scheduling.data[i]).toEqual({ label: name, Due: due, Future: future, Unseen: states.Unseen });
    // The four states leave no move out and count none twice, for a learnt move has at least three
    // answers and so is seen.
    expect(Object.values(states).reduce((sum, part) => sum + part)).toBe(own.length);
  });

  // Two repertoires share moves, which the history of all counts once.
  const ours = new Set(
    repertoires.flatMap(([name, side]) =>
      moves.filter((move) => move.side === side && move.repertoires.some((entry) => entry.name === name)),
    ),
  );
  const [today] = historyChart([{ timestamp: now, stats: summary }]).data;
  // Takes out the date, so that only the counts are added up.
  const { date, ...counts } = today as { date: Date } & Record<string, number>;
  expect(Object.values(counts).reduce((sum, part) => sum + part)).toBe(ours.size);

  const { byPeriod, histos } = container.getRepertoireByName('Open games')?.getScheduledStats() ?? {};
  const own = expected('Open games', WHITE).filter(({ isSeen }) => isSeen);
  const ends = [365, 31, 7, 1, 0].map((days) => days * DAY);
  const within = ends.map((end) => count(own, ({ due }) => due < end));
  // Each bar is the difference between two neighbouring totals, from the latest due times to the
  // overdue ones. With 20 seen moves, of which 20, 15, 9, 6 and 5 are due before the five ends,
  // the bars are 0, 5, 6, 3, 1 and 5. The last total has nothing to subtract.
  const bars = [own.length, ...within].map((total, i) => total - (within[i] ?? 0));
  expect(byPeriod && periodBars(byPeriod).map(({ value }) => value)).toEqual(bars);
  for (const [name, key] of [
    ['correctInRow', 'run'],
    ['wrongInRow', 'wrongRun'],
    ['totalSeen', 'times'],
  ] as const) {
    const rows = histogramBars(histos?.[name] ?? []);
    // Bar `n` must hold the seen moves whose value is exactly `n`, beginning with 0.
    expect(rows.map(({ value }) => value)).toEqual(rows.map((_, n) => count(own, (move) => move[key] === n)));
  }
});

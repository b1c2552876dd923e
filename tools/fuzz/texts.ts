/*
 * Feeds generated chess texts and jointly written books to the code in rounds until the time is
 * up, then prints totals. Each round uses one seed for its texts, its shared book and its import
 * and deletion, and logs faults with that seed so that a round can be repeated. Counts from all
 * rounds gather in the tallies and the fault sums.
 */
import { deleteUnderWriting, importUnderWriting } from './book-sentences.ts';
import { writeTogether } from './book-writers.ts';
import { fuzzChessTexts, type Tally } from './chess-texts.ts';

const GAMES_PER_SEED = 100;
const EDITS_PER_SEED = 125;

/** Feeds the chess model broken texts, and has two or three people write one book over bad connections. */
export function fuzzTexts(seconds: number, firstSeed: number): void {
  const tallies: Tally[] = [];
  const end = performance.now() + seconds * 1000;
  const faults = { lost: 0, doubled: 0, torn: 0 };
  do {
    // One tally is pushed per round, so seeds run on without gaps: with 40 as the first seed, the
    // third round finds two tallies and takes 42.
    const seed = firstSeed + tallies.length;
    tallies.push(fuzzChessTexts(seed, GAMES_PER_SEED));
    const { lost, doubled } = writeTogether(seed, EDITS_PER_SEED);
    if (lost.length + doubled.length > 0)
      console.log(`A book from seed ${seed} lost [${lost}] and doubled [${doubled}]`);
    faults.lost += lost.length;
    faults.doubled += doubled.length;
    const torn = [...importUnderWriting(seed), ...deleteUnderWriting(seed)];
    if (torn.length > 0) console.log(`An import or a deletion from seed ${seed} tore [${torn}]`);
    faults.torn += torn.length;
  } while (performance.now() < end);

  let total = 0;
  for (const kind of ['PGN', 'OVML', 'FEN', 'move'] as const) {
    const sum = (count: 'tried' | 'read') => tallies.reduce((all, tally) => all + tally[kind][count], 0);
    console.log(`${kind.padEnd(5)} ${sum('tried')} tried, ${sum('read')} read, the others refused with a reason`);
    total += sum('tried');
  }
  // An exception in a round leaves the function before this line, so reaching it is what proves
  // the last claim.
  console.log(`${total} texts tried from seeds ${firstSeed} to ${firstSeed + tallies.length - 1}; none threw`);
  const edits = tallies.length * EDITS_PER_SEED;
  console.log(
    `${edits} edits of shared books; ${faults.lost} letters and moves lost, ${faults.doubled} doubled, ${faults.torn} sentences torn`,
  );
}

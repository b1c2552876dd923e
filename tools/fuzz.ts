// Feeds the chess model broken texts: `npm run fuzz -- [seconds] [first seed]`. A failure names its text and seed.
import { fuzzChessTexts, type Tally } from './fuzz/chess-texts.ts';

const GAMES_PER_SEED = 100;
const seconds = Number(process.argv[2] ?? 30);
const firstSeed = Number(process.argv[3] ?? 1);

const tallies: Tally[] = [];
const end = performance.now() + seconds * 1000;
do tallies.push(fuzzChessTexts(firstSeed + tallies.length, GAMES_PER_SEED));
while (performance.now() < end);

let total = 0;
for (const kind of ['PGN', 'OVML', 'FEN', 'move'] as const) {
  const sum = (count: 'tried' | 'read') => tallies.reduce((all, tally) => all + tally[kind][count], 0);
  console.log(`${kind.padEnd(5)} ${sum('tried')} tried, ${sum('read')} read, the others refused with a reason`);
  total += sum('tried');
}
console.log(`${total} texts tried from seeds ${firstSeed} to ${firstSeed + tallies.length - 1}; none threw`);

// Tries by chance what users, broken files and bad connections can do:
//   npm run fuzz -- [KIND] [seconds for each] [first seed]
// The kinds are texts, long-games, openings, many-games, editor, games, problems, books and keyboard.
// A fault names its seed, with which it can be repeated.
import { build } from 'vite';
import { startVitest } from 'vitest/node';
import { fuzzTexts } from './fuzz/texts.ts';
import { IN_A_PAGE, WITH_APP, WITHOUT_PAGE } from './fuzz/vitest.config.ts';

const KINDS = ['texts', ...WITHOUT_PAGE, ...IN_A_PAGE, ...WITH_APP];

const words = process.argv.slice(2);
const kinds = KINDS.includes(words[0] ?? '') ? words.splice(0, 1) : KINDS;
const [seconds = 30, firstSeed = 1] = words.map(Number);

/** Runs the simulated users of a kind, which need Vitest for their page or its helpers. */
async function simulate(project: string): Promise<void> {
  const provide = { seconds, firstSeed };
  const vitest = await startVitest('test', [], {
    config: 'tools/fuzz/vitest.config.ts',
    project,
    provide,
    watch: false,
  });
  await vitest.close();
}

if (kinds.some((kind) => WITH_APP.includes(kind))) await build({ logLevel: 'warn' });
for (const kind of kinds) {
  if (kind === 'texts') fuzzTexts(seconds, firstSeed);
  else await simulate(kind);
}

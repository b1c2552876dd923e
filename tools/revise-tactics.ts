// Checks the local service's tactics problems against the rules for new ones, which may have changed since they were
// made: see tools/tactics/revise.ts. Takes half an hour. The problems keep their ids.
//   ENGINE=stockfish npx tsx tools/revise-tactics.ts service/data/tactics.json
import { readFileSync, writeFileSync } from 'node:fs';
import { runEngines } from './tactics/engine.ts';
import { type Problem, writeProblems } from './tactics/publish.ts';
import { revise } from './tactics/revise.ts';

const ENGINES = 3;
const [file = ''] = process.argv.slice(2);
const problems: Problem[] = JSON.parse(readFileSync(file, 'utf8'));
let next = 0;

await runEngines(ENGINES, async (engine) => {
  for (let i = next++; i < problems.length; i = next++) problems[i] = await revise(engine, problems[i] as Problem);
});
writeFileSync(file, writeProblems(problems));

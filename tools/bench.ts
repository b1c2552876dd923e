// Runs every benchmark, or with `npm run bench -- word` those whose path holds the word. There are two kinds:
// - tools/bench/*.ts: programs that print their own figures. Each is bundled as the app is and gets its own process.
// - src/**/*.bench.ts: timings by Vitest, in Node or, as *.page.bench.ts, in a browser.
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { build } from 'vite';

const BUNDLES = 'node_modules/.cache/bench';
const word = process.argv[2] ?? '';

function find(folder: string, ending: string): string[] {
  const paths = readdirSync(folder, { recursive: true }).map((name) => `${folder}/${name}`);
  return paths.filter((path) => path.endsWith(ending) && path.includes(word));
}

function run(command: string, ...args: string[]): void {
  if (spawnSync(command, args, { stdio: 'inherit' }).status !== 0) process.exitCode = 1;
}

const programs = find('tools/bench', '.ts');
const timings = find('src', '.bench.ts');
if (programs.length + timings.length === 0) {
  console.error(`No benchmark has "${word}" in its path.`);
  process.exitCode = 1;
}
for (const program of programs) {
  // Bundled, because the loaders for the sources wrap functions and imports, which halves the speed of tight loops.
  const output = { entryFileNames: 'main.mjs' };
  await build({
    logLevel: 'warn',
    publicDir: false,
    build: { ssr: program, outDir: BUNDLES, minify: true, rolldownOptions: { output } },
  });
  run(process.execPath, '--expose-gc', `${BUNDLES}/${output.entryFileNames}`);
}
if (timings.length > 0) run('npx', 'vitest', 'bench', '--run', '--project', 'logic', '--project', 'page', ...timings);

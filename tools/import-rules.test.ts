/*
 * Tries the project's import rules on small files written to a temporary folder. Each file has one
 * import, and the linter runs there as a separate process with copied settings. The files named in
 * its error lines must be exactly those that the table marks as not allowed.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

/** Files with their one import, and whether the check lets it pass. */
const IMPORTS: [file: string, source: string, allowed: boolean][] = [
  ['src/chess/a.ts', '../foundation/x.ts', true],
  ['src/chess/b.ts', '../ui/x.ts', false],
  ['src/board/view/a.ts', '../../analysis/quality/x.ts', true],
  ['src/board/view/b.ts', '../../analysis/engine/x.ts', false],
  ['src/analysis/quality/a.ts', '../../chess/x.ts', true],
  ['src/analysis/quality/b.ts', '../engine/x.ts', false],
  ['src/ui/kit/a.ts', '@material/menu', true],
  ['src/ui/b.ts', '@material/menu', false],
  ['src/shell/a.test.ts', '../../service/x.ts', true],
  ['src/shell/b.ts', '../../service/x.ts', false],
  ['src/problems/there.ts', './back.ts', false],
  ['src/problems/back.ts', './there.ts', false],
];

test('the check refuses imports against the order of the folders, and cycles', () => {
  const project = mkdtempSync(join(tmpdir(), 'import-rules-'));
  // Registered before any file is copied, so the folder goes away even if a later step fails.
  onTestFinished(() => rmSync(project, { recursive: true }));
  for (const file of ['biome.json', 'package.json', 'tools/imports.grit', 'tools/markup.grit']) {
    cpSync(file, join(project, file));
  }
  for (const [file, source] of IMPORTS) {
    mkdirSync(dirname(join(project, file)), { recursive: true });
    // Most of the imported files do not exist here. Only there.ts and back.ts import each other,
    // which makes the cycle.
    writeFileSync(join(project, file), `import '${source}';\n`);
  }
  // The path is made absolute because the process runs in the temporary folder, which has no
  // node_modules.
  const lint = [resolve('node_modules/@biomejs/biome/bin/biome'), 'lint', '--vcs-enabled=false', '--reporter=github'];
  const { stdout } = spawnSync(process.execPath, [...lint, 'src'], { cwd: project, encoding: 'utf8' });
  // Takes the path up to the comma from lines that start with '::error'. Without a match the set
  // is empty, and the comparison below fails.
  const refused = new Set(stdout.match(/(?<=^::error .*file=.*)src\/[^,]+/gm));
  expect(refused).toEqual(new Set(IMPORTS.filter(([, , allowed]) => !allowed).map(([file]) => file)));
});

/*
 * Lets tests try lint rules on source texts without touching the project's own files.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { onTestFinished } from 'vitest';

/** Runs the project's linter on `sources`, in a temporary folder with a copy of its settings. Returns its errors. */
export function lintErrors(sources: [file: string, text: string][]): { file: string; line: number; message: string }[] {
  const project = mkdtempSync(join(tmpdir(), 'lint-'));
  // Needs a running test, since the folder is removed when that test finishes.
  onTestFinished(() => rmSync(project, { recursive: true }));
  for (const part of ['biome.json', 'package.json', 'tools/lint']) {
    cpSync(part, join(project, part), { recursive: true });
  }
  for (const [file, text] of sources) {
    mkdirSync(dirname(join(project, file)), { recursive: true });
    writeFileSync(join(project, file), text);
  }
  const linter = resolve('node_modules/@biomejs/biome/bin/biome');
  // Without a limit on diagnostics, a long list of samples is reported in full.
  const options = ['--vcs-enabled=false', '--reporter=github', '--max-diagnostics=none'];
  const { stdout } = spawnSync(process.execPath, [linter, 'lint', ...options, 'src'], {
    cwd: project,
    encoding: 'utf8',
  });
  // Reads lines such as '::error file=src/a.ts,line=3::Text', which gives src/a.ts, 3 and Text.
  // Anything before 'src/' in the path is dropped, so files compare equal to the names passed in.
  // Warnings do not match.
  const errors = stdout.matchAll(/^::error .*?file=[^,]*?(src\/[^,]+),line=(\d+).*?::(.*)$/gm);
  return Array.from(errors, ([, file = '', line, message = '']) => ({ file, line: Number(line), message }));
}

/*
 * Checks that the linter refuses the listed ways to turn text into nodes and accepts similar
 * harmless lines. The samples become the lines of one file in a temporary folder, beside copies of
 * the settings and rules. Line numbers in the linter's output then lead back to the samples.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

/**
 * Found from the place of this file, so the test does not depend on the folder it is started in.
 */
const ROOT = join(import.meta.dirname, '..');

const FORBIDDEN = [
  'element.innerHTML = text;',
  'element.innerHTML += text;',
  'element.firstChild.outerHTML ||= text;',
  "element['innerHTML'] = text;",
  'Object.assign(element, { innerHTML: text });',
  'Object.assign(element, { outerHTML });',
  "Reflect.set(element, 'innerHTML', text);",
  "element?.insertAdjacentHTML('beforeend', text);",
  'element.setHTMLUnsafe(text);',
  'Document.parseHTMLUnsafe(text);',
  'range.createContextualFragment(text);',
  'frame.srcdoc = text;',
  "frame.setAttribute('srcdoc', text);",
  "document.execCommand('insertHTML', false, text);",
  'document.write(text, text);',
  'frame.contentDocument?.writeln(text);',
  "new DOMParser().parseFromString(text, 'text/html');",
  'parser.parseFromString(text, type);',
];

/**
 * These read markup, set plain text, write to something other than the document or parse XML, so
 * they show that the rule does not go by names alone.
 */
const HARMLESS = [
  'text = element.innerHTML + element.outerHTML;',
  'element.textContent = text;',
  'file.write(text);',
  "new DOMParser().parseFromString(text, 'text/xml');",
];

/** The lines of a source file that the project's linter refuses, tried in a copy of its settings. */
function refusedLines(lines: string[]): string[] {
  const folder = mkdtempSync(join(tmpdir(), 'markup-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // Rules are found by their extension, so a new one beside this test is copied without a change
  // here.
  const rules = readdirSync(import.meta.dirname).filter((name) => name.endsWith('.grit'));
  for (const file of ['biome.json', '.gitignore', ...rules.map((name) => join('tools', name))]) {
    cpSync(join(ROOT, file), join(folder, file));
  }
  mkdirSync(join(folder, 'src'));
  writeFileSync(join(folder, 'src/screen.ts'), lines.join('\n'));
  const linter = join(ROOT, 'node_modules/@biomejs/biome/bin/biome');
  const options = ['lint', '--reporter=github', '--max-diagnostics=none', 'src'];
  const { stdout } = spawnSync(process.execPath, [linter, ...options], { cwd: folder, encoding: 'utf8' });
  // Only errors that mention fill() count, so complaints of other rules about these fragments do
  // not matter.
  const refused = [...stdout.matchAll(/^::error .*?,line=(\d+),.*fill\(\)/gm)].map(([, line]) => Number(line));
  // The linter counts lines from 1 and the array from 0. Going through the samples keeps their
  // order and returns a line once, however many errors it has.
  return lines.filter((_, index) => refused.includes(index + 1));
}

test('the linter lets no screen make nodes from a text by itself', () => {
  // The harmless lines are passed in too, so refusing one of them would lengthen the result and
  // fail the test.
  expect(refusedLines([...FORBIDDEN, ...HARMLESS])).toEqual(FORBIDDEN);
});

import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { replaceBuild } from './replace-build.ts';

test('a build leaves the code of the last one for pages that are open, and removes what is older', () => {
  const place = mkdtempSync(join(tmpdir(), 'build-'));
  onTestFinished(() => rmSync(place, { recursive: true }));
  const folder = join(place, 'dist');
  const build = (script: string, keepsOld?: boolean) => {
    const newBuild = join(place, 'new');
    mkdirSync(newBuild);
    for (const name of ['index.html', script]) writeFileSync(join(newBuild, name), '');
    replaceBuild(newBuild, folder, keepsOld);
    return readdirSync(folder);
  };
  expect(build('a.js')).toEqual(['a.js', 'index.html']);
  expect(build('b.js')).toEqual(['a.js', 'b.js', 'index.html']);
  utimesSync(join(folder, 'a.js'), 0, 0);
  expect(build('c.js')).toEqual(['b.js', 'c.js', 'index.html']);
  expect(build('d.js', false)).toEqual(['d.js', 'index.html']);
});

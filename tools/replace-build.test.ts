import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { DAY } from '../src/foundation/time/units.ts';
import { replaceBuild } from './replace-build.ts';

test('a build leaves the code that was in use in the last day, also when two builds follow each other', () => {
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
  const age = (days: number, names = readdirSync(folder)) => {
    const time = new Date(Date.now() - days * DAY);
    for (const name of names) utimesSync(join(folder, name), time, time);
  };
  expect(build('a.js')).toEqual(['a.js', 'index.html']);
  age(3);
  expect(build('b.js')).toEqual(['a.js', 'b.js', 'index.html']);
  expect(build('c.js')).toEqual(['a.js', 'b.js', 'c.js', 'index.html']);
  age(2, ['a.js']);
  expect(build('c.js')).toEqual(['b.js', 'c.js', 'index.html']);
  expect(build('d.js', false)).toEqual(['d.js', 'index.html']);
});

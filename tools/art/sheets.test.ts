/*
 * Compares the style sheets, fonts and textures on disk with the app's style lists and with what
 * the generators return now. Sheets and fonts must match in content, textures just in name, and
 * piece sheets and textures must also stay below a size limit.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { BOARD_STYLES } from '../../src/board/view/board-styles.ts';
import { PIECE_STYLES } from '../../src/board/view/piece-styles.ts';
import { figurineFont, signFont } from './fonts.ts';
import { sheets } from './sheets.ts';

const inStyles = (path: string) => new URL(`../../src/styles/${path}`, import.meta.url);
const filesIn = (folder: string) => readdirSync(inStyles(folder)).map((name) => `${folder}/${name}`);
const read = (path: string) => readFileSync(inStyles(path));

test.each([
  ['pieces', PIECE_STYLES, 33],
  ['boards', BOARD_STYLES, 42],
])('every listed style has its sheet in %s/, and no other is there', (folder, styles, count) => {
  expect(styles).toHaveLength(count);
  expect(filesIn(folder).sort()).toEqual(styles.map(({ name }) => `${folder}/${name}.css`).sort());
});

test('the sheets and fonts are what `npm run art` writes', () => {
  // A sheet that is missing on disk makes `readFileSync` throw here, so it does not count as
  // stale.
  const stale = [...sheets()].filter(([path, text]) => String(read(path)) !== text);
  expect(stale.map(([path]) => path)).toEqual([]);
  expect([read('fonts/figurine.otf'), read('fonts/signs.otf')]).toEqual([figurineFont(), signFont()]);
});

test('the textures are those that the sheets name', () => {
  // Each match stops before the closing quote, which gives the same form as `filesIn('img')`.
  // Repeats stay in, so a texture that is named twice fails the test.
  const named = filesIn('boards').flatMap((path) => String(read(path)).match(/img\/[^"]+/g) ?? []);
  expect(filesIn('img').sort()).toEqual(named.sort());
});

test.each([
  ['pieces', 40_000],
  ['img', 60_000],
])('no file in %s/ reaches %i bytes', (folder, limit) => {
  expect(filesIn(folder).filter((path) => read(path).length >= limit)).toEqual([]);
});

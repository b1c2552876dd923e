/*
 * Builds the icon font and reads the file back to check which icon names its ligatures produce.
 */
import { readFileSync } from 'node:fs';
import opentype from 'opentype.js';
import { expect, test } from 'vitest';
import { makeIconFont } from './icon-font.ts';

test('the font of a build joins the names of the icons in use, and of few others', () => {
  const font = opentype.parse(new Uint8Array(readFileSync(makeIconFont())).buffer);
  // A ligature holds only the index of its resulting glyph, so the name is looked up in the font.
  const joined = font.substitution.getLigatures('liga', 'DFLT').map(({ by }) => font.glyphs.get(by).name);
  expect(joined).toEqual(expect.arrayContaining(['menu', 'arrow_back_ios_new', 'cancel', 'lock_open', 'expand_more']));
  expect(joined).not.toContain('wheelchair_pickup');
  expect(joined.length).toBeLessThan(300);
});

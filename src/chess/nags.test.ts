/*
 * Checks the table of NAGs: how White's and Black's versions of a glyph are linked, what unknown
 * numbers give, and that texts follow the current language.
 */
import { expect, onTestFinished, test } from 'vitest';
import { ENGLISH } from '../foundation/i18n/catalogue.ts';
import { setLocaleData } from '../foundation/i18n/translate.ts';
import { NagTable } from './nags.ts';
import { KNIGHT, Piece } from './piece.ts';

test('of each pair of glyphs the white one stands for both', () => {
  const offered = Object.entries(NagTable.nags).filter(([, nag]) => nag.glyph && !nag.whiteVersion);
  expect(offered).toHaveLength(32);
  expect(NagTable.getNag(36)).toMatchObject({ colourNeutralDescription: 'With the initiative', blackVersion: 37 });
  expect(NagTable.getNag(37)).toMatchObject({ glyph: '↑', description: 'Black has the initiative', whiteVersion: 36 });
});

// The table has no entry for these, but `getNag` still returns a placeholder, so callers need no
// check for undefined.
test.each([0, 24, 300])('number %i has no glyph', (number) => {
  expect(NagTable.nags[number]).toBeUndefined();
  expect(NagTable.getNag(number)).toMatchObject({ glyph: '', description: 'Unknown NAG', unknown: true });
});

test('descriptions and the names of pieces follow a catalogue that arrives later', () => {
  // The catalogue is shared by the module, so English must return even when the test fails.
  onTestFinished(() => setLocaleData(ENGLISH));
  const messages = { ...ENGLISH.locale_data.messages, Mistake: ['Fehler'], Knight: ['Springer'] };
  setLocaleData({ ...ENGLISH, locale_data: { messages } });
  expect([NagTable.getNag(2).description, Piece.presentationNames[KNIGHT]]).toEqual(['Fehler', 'Springer']);
});

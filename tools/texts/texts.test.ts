/*
 * Checks how texts are gathered from source code and matched against catalogues. The earlier tests
 * pass small source strings through `textsOf` and hand the result to `faultsOf` or `renew` with
 * catalogues built in memory. The last one goes through `allFaults`, which reads the real folders
 * by relative path, so it needs the project root as working directory.
 */
import { expect, test } from 'vitest';
import { allFaults, faultsOf, renew } from './catalogue-file.ts';
import { fixedColons, textsOf, untranslatedTexts } from './collect.ts';

// Each row pairs a source with its expected texts: the key, then the forms if they differ from it.
// Branches of singular and plural pair up by position, so 'day' gets 'days'.
test.each([
  ["translate(won ? 'Win' : drawn ? `Draw` : name)", [['Win'], ['Draw']]],
  ["translateSub('Mate in {N}', { N: 'not this' })", [['Mate in {N}']]],
  [
    "translatePlural(a ? 'day' : 'year', a ? 'days' : 'years', 2)",
    [
      ['day', 'day', 'days'],
      ['year', 'year', 'years'],
    ],
  ],
  ["translateContext('hour', 'h')", [['hour\u0004h', 'h']]],
  ["english({ 'not this': ['Sun'], wait: 5, more: 'Mon' })", [['Sun'], ['Mon']]],
  ["// translate('old')\nstyle.translate('1px')", []],
])('the texts of %s are found', (source, expected) => {
  const texts = expected.map(([key, ...forms]) => ({ key, forms: forms.length > 0 ? forms : [key], file: 'a.ts' }));
  expect(textsOf('a.ts', source)).toEqual(texts);
});

test('a catalogue is at fault for missing texts and forms, changed placeholders and texts that are gone', () => {
  const source = `translate('Yes'); translate('No'); translateSub('Hello {NAME}', values);
    translatePlural('one move', '{COUNT} moves', n); translatePlural('{COUNT} day', '{COUNT} days', n)`;
  // `nplurals=3` asks for three forms of a plural text, so the two for "{COUNT} day" are padded
  // with an empty one and count as missing.
  const header = { domain: 'messages', lang: 'pl_PL', plural_forms: 'nplurals=3; plural=0;' };
  const translations = new Map([
    ['Yes', ['Tak']],
    ['Hello {NAME}', ['Cześć {IMIE}']],
    ['one move', ['ruch', '{COUNT} ruchy', '{COUNT} ruchów']],
    ['{COUNT} day', ['{COUNT} dzień', '{COUNT} dni']],
    ['Maybe', ['Może']],
  ]);
  expect(faultsOf({ header, translations }, textsOf('a.ts', source))).toEqual([
    'missing: "No" (a.ts)',
    'other placeholders: "Hello {NAME}" (a.ts)',
    'missing: "{COUNT} day" (a.ts)',
    'unused: "Maybe"',
  ]);
});

test('a new text comes behind its neighbour, one from another catalogue with its translation, and no line moves', () => {
  const header = { domain: 'messages', lang: 'de_DE', plural_forms: 'nplurals=2; plural=0;' };
  const catalogue = (texts: Record<string, string[]>) => ({ header, translations: new Map(Object.entries(texts)) });
  const own = catalogue({ Last: ['Letzter'], Gone: ['Weg'], Old: ['Alt'] });
  const other = catalogue({ Moved: ['Umgezogen'], Old: ['Betagt'] });
  const texts = textsOf('a.ts', "english(['First', 'Old', 'Moved', 'New', 'Last'])");
  // 'First' has no predecessor and goes to the front. 'Moved' follows 'Old', and 'New' follows
  // 'Moved'. For 'Old' the catalogue's own 'Alt' wins over 'Betagt'. Comparing pairs instead of
  // maps makes their order count.
  expect([...renew(own, [own, other], texts).translations]).toEqual([
    ['First', ['']],
    ['Last', ['Letzter']],
    ['Old', ['Alt']],
    ['Moved', ['Umgezogen']],
    ['New', ['']],
  ]);
});

test('markup holds no texts that nobody can translate', () => {
  expect(untranslatedTexts()).toEqual(['[SetUp ', 'FEN: {}', 'Deriri']); // these are the same in all languages
});

test('the colon after a label is the one of the language, except in the shorthand for performances', () => {
  expect([...new Set(fixedColons())]).toEqual(["translate('Perf')}:"]);
});

test('every text of the app is there in every language', () => {
  // A failure shows each fault with the catalogues that have it.
  expect(Object.fromEntries(allFaults())).toEqual({});
});

import { expect, test } from 'vitest';
import { catalogueNames, faultsOf, readCatalogue } from './catalogue-file.ts';
import { collectTexts, textsOf } from './collect.ts';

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

test('every text of the app is there in every language', () => {
  const faults = new Map<string, string[]>();
  for (const name of catalogueNames()) {
    for (const fault of faultsOf(readCatalogue(name), collectTexts(name))) {
      faults.set(fault, [...(faults.get(fault) ?? []), name]);
    }
  }
  expect(Object.fromEntries(faults)).toEqual({});
});

// Proves that the colours which meet on a screen can be told apart, by the web's accessibility rules at level AA. When
// two colours meet for the first time, add their pair.
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

const TEXT = 4.5;
const EDGE = 3;
const SURFACES = ['page', 'surface', 'surface-2', 'float', 'field'];
const MEANINGS = ['success', 'warning', 'failure'];

/** The lowest contrast of each colour in front with each one behind. */
const MEETINGS: [fronts: string[], backs: string[], least: number][] = [
  [['text', 'text-2', 'text-3', 'here', ...MEANINGS], SURFACES, TEXT],
  [['text', 'text-2', 'here'], ['surface-3'], TEXT],
  [['on-primary'], ['primary', 'here', ...MEANINGS], TEXT],
  [['here-on-primary'], ['primary'], TEXT],
  [['on-here-soft'], ['here-soft'], TEXT],
  [['text', 'text-2', 'success'], ['success-soft'], TEXT],
  [['text', 'text-2', 'warning'], ['warning-soft'], TEXT],
  [['text', 'text-2', 'failure'], ['failure-soft'], TEXT],
  [['outline', 'primary'], SURFACES, EDGE],
];

const tokens = readFileSync(new URL('../src/styles/tokens.css', import.meta.url), 'utf8');

/** The colours that a rule of the tokens sets, by their names without "--ov-". */
function coloursOf(selector: string): Map<string, string> {
  const rule = tokens.split(`\n${selector} {`)[1]?.split('\n}')[0] ?? '';
  return new Map([...rule.matchAll(/--ov-([\w-]+): #([0-9a-f]{6});/g)].map(([, name = '', hex = '']) => [name, hex]));
}

/** A colour's luminance, from 0 for black to 1 for white; NaN if the colour is missing. */
function luminance(hex = ''): number {
  const channel = (at: number) => {
    const value = Number.parseInt(hex.slice(at, at + 2), 16) / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  };
  return 0.2126 * channel(0) + 0.7152 * channel(2) + 0.0722 * channel(4);
}

function contrast(front: string | undefined, back: string | undefined): number {
  const ratio = (luminance(front) + 0.05) / (luminance(back) + 0.05);
  return Math.max(ratio, 1 / ratio);
}

test('the measure agrees with known pairs', () => {
  expect(contrast('000000', 'ffffff')).toBeCloseTo(21);
  expect(contrast('ffffff', '767676')).toBeCloseTo(4.54);
});

test.each([
  ['dark', ':root'],
  ['light', ':root:has(> .ov-theme-light)'],
])('texts and the edges of controls stand out in the %s theme', (_theme, selector) => {
  const colours = coloursOf(selector);
  for (const [fronts, backs, least] of MEETINGS) {
    for (const front of fronts) {
      for (const back of backs) {
        const measured = contrast(colours.get(front), colours.get(back));
        expect.soft(measured, `${front} on ${back}`).toBeGreaterThanOrEqual(least);
      }
    }
  }
});

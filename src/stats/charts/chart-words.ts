import { dateLocale } from '../../foundation/i18n/date-locale.ts';
import { numberText } from '../../foundation/i18n/number-text.ts';
import { translate, translateSub } from '../../foundation/i18n/translate.ts';

/** No pattern, stripes and dots: they tell the parts apart for users who can't distinguish the colours. */
const PATTERNS = [
  { symbol: 'none' },
  {
    color: 'rgba(0, 0, 0, 0.3)',
    symbol: 'rect',
    symbolSize: 1,
    dashArrayX: [1, 0],
    dashArrayY: [2, 5],
    rotation: -0.8,
  },
  {
    color: 'rgba(0, 0, 0, 0.3)',
    symbol: 'circle',
    symbolSize: 0.6,
    dashArrayX: [
      [6, 6],
      [0, 6, 6, 0],
    ],
    dashArrayY: [6, 0],
  },
];

/** Options that describe a chart to screen readers. With `patterns`, its parts differ by more than their colours. */
export const inWords = (lines: readonly (string | false | undefined)[], patterns = false) => ({
  aria: {
    enabled: true,
    label: { description: lines.filter(Boolean).join('. ') || translate('No data available') },
    decal: { show: patterns, decals: PATTERNS },
  },
});

/** Describes the course of a value over time. */
export function courseText(name: string, points: readonly (readonly [time: number, value: number])[]): string {
  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last) return '';
  const day = (time: number) => new Date(time).toLocaleDateString(dateLocale(), { dateStyle: 'medium' });
  const bound = (choose: typeof Math.min) => points.reduce((so, [, value]) => choose(so, value), first[1]);
  return translateSub('{NAME}: {FIRST} on {START}, {LAST} on {END}, lowest {LOW}, highest {HIGH}', {
    NAME: name,
    FIRST: numberText(first[1]),
    START: day(first[0]),
    LAST: numberText(last[1]),
    END: day(last[0]),
    LOW: numberText(bound(Math.min)),
    HIGH: numberText(bound(Math.max)),
  });
}

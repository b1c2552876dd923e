/*
 * Checks the achievement badge as users see it: its texts, translations, painted picture, optional
 * parts and progress. `show` puts a badge into the page through `featureMarkup`, and the badge
 * draws itself from its record as soon as it is connected, so a test can read the result at once.
 * The tests share the document and the language, so a test that changes the language must set it
 * back.
 */
import { expect, onTestFinished, test } from 'vitest';
import '../../styles/app.css';
import { ENGLISH } from '../../foundation/i18n/catalogue.ts';
import { setLocaleData } from '../../foundation/i18n/translate.ts';
import { fill } from '../../foundation/markup.ts';
import { featureMarkup } from '../../shell/views/feature-markup.ts';
import './achievement-badge.ts';
import type { AchievementBadge } from './achievement-badge.ts';

/**
 * The value for the placeholder is itself markup. If it were inserted as such, an `img` element
 * would appear in the badge.
 */
const RECORD = { display_name: '{COUNT} solved', placeholders_data: [['COUNT', '<img src=x onerror=alert(1)>']] };
/**
 * Mixes things that must go (the handler, the style and the script) with the classes that
 * `drawBadge` looks for to paint the parts and write the text.
 */
const PICTURE = `<svg viewBox="0 0 9 9" onload="alert(1)"><style>body { display: none }</style><script>alert(1)</script>
  <g class="badge"><path class="badge-outline"/><path class="badge-image"/><text class="badge-text">?</text></g></svg>`;

function show(record: object, attributes = {}): AchievementBadge {
  const markup = featureMarkup('achievement-badge', attributes, record);
  if (markup) fill(document.body, markup);
  return document.querySelector('achievement-badge') as AchievementBadge;
}
const text = (selector: string) => document.querySelector(selector)?.textContent;

test("every text of an achievement shows literally, and its picture can't act", () => {
  const badge = show({ ...RECORD, description: '<b>{COUNT}</b>', svg_string: PICTURE }, { showDescription: 'true' });
  expect(text('.ov-badge-label')).toBe('<img src=x onerror=alert(1)> solved');
  expect(text('.ov-badge-description')).toBe('<b><img src=x onerror=alert(1)></b>');
  expect(badge.querySelectorAll('img, b, style, script, [onload]')).toHaveLength(0);
  // The drawing itself must survive the removal of its active parts.
  expect(badge.querySelector('svg')?.getAttribute('viewBox')).toBe('0 0 9 9');
});

test('the words that the service puts into a text are translated, too', () => {
  const german = { '{SET} solved': ['{SET} gelöst'], Forks: ['Gabeln'] };
  // Registered before the language changes, so that English returns even if an expectation fails.
  onTestFinished(() => setLocaleData(ENGLISH));
  setLocaleData({ ...ENGLISH, locale_data: { messages: { ...ENGLISH.locale_data.messages, ...german } } });
  // Both the pattern and the value "Forks" have to be looked up: translating the pattern alone
  // would give "Forks gelöst".
  show({ display_name: '{SET} solved', placeholders_data: [['SET', 'Forks']] });
  expect(text('.ov-badge-label')).toBe('Gabeln gelöst');
});

// The first emblem holds no `svg` element and is skipped. The second becomes the last child of the
// `.badge` group, and so lies on top. A colour that the record lacks sets no attribute, hence the
// nulls.
test('a picture is painted in its colours, with its text, and emblems on top', () => {
  const badge = show({
    svg_string: PICTURE,
    badge_fill: 'red',
    badge_stroke: 'blue',
    badge_image_fill: 'white',
    badge_text: '{COUNT}',
    badge_text_fill: 'black',
    svg_sub_string: '<p>no drawing</p>',
    svg_sub_sub_string: '<svg viewBox="0 0 1 1"></svg>',
    badge_sub_sub_fill: 'gold',
  });
  const parts = [...(badge.querySelector('.badge')?.children ?? [])];
  const seen = parts.map((part) => [part.tagName, part.getAttribute('fill'), part.getAttribute('stroke')]);
  expect(seen).toEqual([
    ['path', 'red', 'blue'],
    ['path', 'white', null],
    ['text', 'black', null],
    ['svg', 'gold', null],
  ]);
  // Without `placeholders_data` the badge text stays as it is, braces included. The second record
  // brings a value, so the same badge then shows 50.
  expect([parts[3]?.getAttribute('x'), text('.badge-text')]).toEqual(['60%', '{COUNT}']);
  badge.setupFromJSON({ svg_string: PICTURE, badge_text: '{COUNT}', placeholders_data: [['COUNT', 50]] });
  expect(text('.badge-text')).toBe('50');
});

// Level 0 adds no name, but 0 points are shown. An attribute with an empty value counts as not
// set. Progress appears only between the start and the target: neither 0/10 nor 10/10 has a bar.
test.each([
  [{ level: 2 }, {}, 'A'],
  [{ level: 2 }, { appendBadgeName: 'true' }, 'A - Silver'],
  [{ level: 0 }, { appendBadgeName: 'true' }, 'A'],
  [{ points: 1 }, { showPoints: 'true' }, 'A1 Point'],
  [{ points: '2' }, { showPoints: 'true' }, 'A2 Points'],
  [{ points: 0 }, { showPoints: 'true' }, 'A0 Points'],
  [{ points: 2 }, { showPoints: '' }, 'A'],
  [{ progress_data: { current: 3, target: 7 } }, {}, 'A3/7'],
  [{ progress_data: { current: 0, target: 10 } }, {}, 'A'],
  [{ progress_data: { current: 10, target: 10 } }, {}, 'A'],
])('%j with %j reads %j', (record, attributes, expected) => {
  const badge = show({ display_name: 'A', ...record }, attributes);
  // Removes the line breaks and indentation of the template, along with the space before "3/7"
  // that follows them.
  expect(badge.textContent.replace(/\n\s*/g, '')).toBe(expected);
  const bar = badge.querySelector('progress');
  // Only the row with 3 of 7 has a bar: 42.86 percent, cut to 42.
  if (bar) expect(bar.value).toBe(42);
});

test('a record that is no JSON leaves the badge empty', () => {
  show({});
  document.body.innerHTML = '<achievement-badge><script class="ov-config-data">{</script></achievement-badge>';
  // The text of the script would count here as well, so the badge must have removed the script
  // too.
  expect(document.body.textContent).toBe('');
});

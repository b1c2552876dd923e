/*
 * Checks what is left of foreign markup and drawings once they are sanitised. Text markup is
 * compared as a whole. Drawings get new ids on each call, so their tests read the ids back or look
 * for parts of the result.
 */
import { expect, test } from 'vitest';
import { sanitise, sanitiseDrawing } from './sanitise.ts';

// A removed element may leave its text behind, as `marquee` does with "b", while the text inside
// `video` goes with it.
test.each([
  ['<b class="ov-mobile-tooltip" data-tooltip-text="<img src=x onerror=alert(1)>">a</b>', '<b>a</b>'],
  ['<i id="app-bar" style="position:fixed" onclick="alert(1)">a</i>', '<i>a</i>'],
  [
    '<a href="https://a.org">a</a><a href="javascript:alert(1)" name="body">b</a>',
    '<a href="https://a.org">a</a><a>b</a>',
  ],
  ['<mobile-ui>a</mobile-ui><form><input></form>', 'a'],
  ['<video src="/a" autoplay poster="/b">a</video><audio src="/a" autoplay></audio><marquee>b</marquee>', 'b'],
  ['<picture><source srcset="/a"><img src="/b" srcset="/c 2x"></picture>', '<picture><img src="/b"></picture>'],
  ['<table background="/a"><tbody></tbody></table>', '<table><tbody></tbody></table>'],
])('%s becomes %s', (markup, clean) => {
  expect(String(sanitise(markup))).toBe(clean);
});

test('a drawing keeps its filters and gradients, and of its classes those that are asked for', () => {
  const holder = document.createElement('div');
  const draw = () =>
    sanitiseDrawing(
      `<svg style="position:fixed"><filter id="f"><feGaussianBlur stdDeviation="2"></feGaussianBlur></filter>
      <g class="badge ov-mobile-tooltip" data-tooltip-text="a" filter="url(#f)"><use href="#f"></use></g></svg>`,
      ['badge'],
    );
  // Both copies share one holder, where equal ids would let the second drawing refer to the filter
  // of the first.
  holder.append(draw(), draw());
  const [id, other] = [...holder.querySelectorAll('filter')].map((filter) => filter.id);
  expect(id).not.toBe(other);
  // A string here needs to match only a part, so the `use` element after the group is not
  // compared.
  expect(holder.innerHTML.replace(/\n\s*/, '')).toMatch(
    `<svg><filter id="${id}"><feGaussianBlur stdDeviation="2"></feGaussianBlur></filter><g class="badge" filter="url(#${id})">`,
  );
});

test('a drawing neither fetches anything nor moves', () => {
  const holder = document.createElement('div');
  // The last value hides the "r" of "url" behind a CSS escape, and `image-set` loads an address
  // without any "url".
  const outside = ['url(//a.org/#f)', "url('https://a.org/#f')", 'image-set("//a.org/a" 1x)', 'u\\72l(//a.org/#f)'];
  const shapes = outside.map((value) => `<path style='mask: ${value}' filter='${value}'></path>`);
  holder.append(
    sanitiseDrawing(
      `<svg><image href="//a.org/a"></image><filter><feImage href="//a.org/a"></feImage></filter>${shapes.join('')}
      <path style="fill: red"><animateTransform type="rotate" dur="1s"></animateTransform></path></svg>`,
      [],
    ),
  );
  expect(holder.innerHTML).not.toMatch(/a\.org|image|animate/i);
  // A style inside the drawing stays if it refers to nothing outside. Only the outermost element
  // loses its own.
  expect(holder.innerHTML).toContain('<path style="fill: red"></path>');
});

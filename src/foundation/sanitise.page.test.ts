import { expect, test } from 'vitest';
import { sanitise, sanitiseDrawing } from './sanitise.ts';

test.each([
  ['<b class="ov-mobile-tooltip" data-tooltip-text="<img src=x onerror=alert(1)>">a</b>', '<b>a</b>'],
  ['<i id="app-bar" style="position:fixed" onclick="alert(1)">a</i>', '<i>a</i>'],
  [
    '<a href="https://a.org">a</a><a href="javascript:alert(1)" name="body">b</a>',
    '<a href="https://a.org">a</a><a>b</a>',
  ],
  ['<mobile-ui>a</mobile-ui><form><input></form>', 'a'],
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
  holder.append(draw(), draw());
  const [id, other] = [...holder.querySelectorAll('filter')].map((filter) => filter.id);
  expect(id).not.toBe(other);
  expect(holder.innerHTML.replace(/\n\s*/, '')).toMatch(
    `<svg><filter id="${id}"><feGaussianBlur stdDeviation="2"></feGaussianBlur></filter><g class="badge" filter="url(#${id})">`,
  );
});

/*
 * Pins the whole outline of a horizontal arrow 200 units long for three head options; the shaft,
 * widening to 7.5 either side at x 134, is the same throughout.
 */
import { expect, test } from 'vitest';
import { SvgBuilder } from '../../foundation/page/svg-builder.ts';
import { SvgArrow } from './svg-arrow.ts';

test.each([
  [{}, 'Q139.65 21.25 129 25L200 0L129 -25Q139.65 -21.25 134 -7.5'],
  [{ arrowHeadStyle: 'sidecurve' }, 'L129 25Q139.65 21.25 200 0Q139.65 -21.25 129 -25L134 -7.5'],
  [{ arrowHeadStyle: 'plain' }, 'L129 25L200 0L129 -25L134 -7.5'],
])('the head of an arrow with %o', (options, head) => {
  const outline = new SvgArrow(new SvgBuilder(), 0, 0, 200, 0, options).getAttr('d');
  expect(outline).toBe(`M0 -0.5L0 0.5L134 7.5${head}L0 -0.5Z`);
});

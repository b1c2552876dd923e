import opentype from 'opentype.js';
import svgpath from 'svgpath';
import { diagram } from './families/diagram.ts';
import { withClockStopped } from './stopped-clock.ts';

/** A character with its width and its outline, in thousandths of the font's size; y runs upwards. */
type Sign = [character: string, width: number, outline: string];

function glyph([character, advanceWidth, outline]: Sign): opentype.Glyph {
  const path = new opentype.Path();
  svgpath(outline)
    .abs()
    .unarc()
    .unshort()
    .round(0)
    .iterate((segment, _index, x, y) => {
      if (segment[0] === 'M') path.moveTo(segment[1], segment[2]);
      else if (segment[0] === 'L') path.lineTo(segment[1], segment[2]);
      else if (segment[0] === 'H') path.lineTo(segment[1], y);
      else if (segment[0] === 'V') path.lineTo(x, segment[1]);
      else if (segment[0] === 'C') path.curveTo(segment[1], segment[2], segment[3], segment[4], segment[5], segment[6]);
      else path.close();
    });
  const unicode = character.charCodeAt(0);
  return new opentype.Glyph({ name: `uni${unicode.toString(16).padStart(4, '0')}`, unicode, advanceWidth, path });
}

function font(familyName: string, signs: Sign[]): Buffer {
  const missing = new opentype.Glyph({ name: '.notdef', advanceWidth: 600, path: new opentype.Path() });
  const measures = { unitsPerEm: 1000, ascender: 900, descender: -200 };
  const glyphs = [missing, ...signs.map(glyph)];
  const made = new opentype.Font({ familyName, styleName: 'Regular', ...measures, glyphs });
  return Buffer.from(withClockStopped(() => made.toArrayBuffer()));
}

/** The font that draws the letters K Q R B N P as the default pieces. */
export function figurineFont(): Buffer {
  const { king: K, queen: Q, rook: R, bishop: B, knight: N, pawn: P } = diagram;
  const outline = (parts: string[]) => svgpath(parts.join('')).scale(23, -23).translate(458, 872).toString();
  return font(
    'Figurine',
    Object.entries({ K, Q, R, B, N, P }).map(([letter, { parts }]) => [letter, 920, outline(parts)]),
  );
}

const box = (x: number, y: number, width: number, height: number) => `M${x} ${y}v${height}h${width}v${-height}z`;
const dash = (y: number) => box(90, y, 420, 64);
const plus = (y: number) => dash(y - 32) + box(268, y - 160, 64, 128) + box(268, y + 32, 64, 128);
/** A circle inside another one is a hole if the two have different values of `sweep`. */
const circle = (radius: number, sweep: 0 | 1) =>
  `M${350 - radius} 340${[2, -2].map((way) => `a${radius} ${radius} 0 0 ${sweep} ${way * radius} 0`).join('')}z`;

/** The font of the five signs for judging moves that many phones lack. */
export function signFont(): Buffer {
  return font('Signs', [
    ['⩲', 600, plus(500) + dash(170) + dash(30)],
    ['⩱', 600, dash(610) + dash(470) + plus(190)],
    ['⨀', 700, circle(290, 0) + circle(228, 1) + circle(60, 0)],
    ['⌓', 700, 'M60 310v30a290 290 0 0 0 580 0v-30zM125 374H575A228 228 0 0 1 125 374z'],
    ['⟳', 700, 'M616 387A270 270 0 1 1 420 79L403 141A206 206 0 1 0 553 376zM455 400L600 235 700 410z'],
  ]);
}

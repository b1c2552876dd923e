import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import opentype from 'opentype.js';
import { withClockStopped } from './art/stopped-clock.ts';

const WHOLE = 'node_modules/material-icons/iconfont/material-icons.woff';
const CACHE = 'node_modules/.cache/icons';
const SOURCES = ['src', 'tools/gallery'];

/** All words in the sources that stand alone in quotes or between tags. The names of the icons are among them. */
function words(): Set<string> {
  const paths = SOURCES.flatMap((folder) =>
    readdirSync(folder, { recursive: true }).map((name) => `${folder}/${name}`),
  );
  const texts = paths.filter((path) => /\.(ts|css)$/.test(path)).map((path) => readFileSync(path, 'utf8'));
  return new Set(texts.flatMap((text) => text.match(/(?<=["'>]\s*)[a-z0-9_]+(?=\s*["'<])/g) ?? []));
}

function readWhole() {
  const whole = opentype.parse(new Uint8Array(readFileSync(WHOLE)).buffer);
  const letters = new Map([...'abcdefghijklmnopqrstuvwxyz0123456789_'].map((c) => [whole.charToGlyphIndex(c), c]));
  const wanted = words();
  const icons = whole.substitution
    .getLigatures('rlig', 'latn')
    .map(({ sub, by }) => ({ name: sub.map((index) => letters.get(index)).join(''), outline: whole.glyphs.get(by) }))
    .filter(({ name }) => wanted.has(name));
  return { whole, letters, icons };
}

/** The icons that the app uses as paths of SVG, by name. Each is 24 units wide and high. */
export function iconPaths(): Record<string, string> {
  const { whole, icons } = readWhole();
  const baseline = (24 * whole.ascender) / whole.unitsPerEm;
  return Object.fromEntries(icons.map(({ name, outline }) => [name, outline.getPath(0, baseline, 24).toPathData(2)]));
}

/**
 * Makes a font with only the icons that the app uses, and returns its path. It is a tenth as large as the whole font,
 * for which users would wait seconds on a slow connection. In texts, an icon is written as its name. A ligature of the
 * font turns that into the icon.
 */
export function makeIconFont(): string {
  const { whole, letters, icons } = readWhole();
  const signs = [
    { name: '.notdef', outline: whole.glyphs.get(0) },
    ...[...letters].map(([index, name]) => ({ name, unicode: name.charCodeAt(0), outline: whole.glyphs.get(index) })),
    ...icons,
  ];
  const { unitsPerEm, ascender, descender } = whole;
  const font = new opentype.Font({
    familyName: 'Material Icons',
    styleName: 'Regular',
    unitsPerEm,
    ascender,
    descender,
    glyphs: signs.map(
      ({ outline: { advanceWidth, path }, ...sign }) => new opentype.Glyph({ ...sign, advanceWidth, path }),
    ),
  });
  const indexOf = new Map(signs.map(({ name }, index) => [name, index]));
  for (const { name } of icons) {
    font.substitution.add('liga', { sub: [...name].map((c) => indexOf.get(c) ?? 0), by: indexOf.get(name) ?? 0 });
  }
  mkdirSync(CACHE, { recursive: true });
  writeFileSync(`${CACHE}/icons.otf`, new Uint8Array(withClockStopped(() => font.toArrayBuffer())));
  return resolve(CACHE, 'icons.otf');
}

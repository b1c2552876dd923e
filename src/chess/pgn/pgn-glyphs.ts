/** The NAG of each glyph that can follow a move. */
const GLYPH_NAGS = new Map([
  ['!', 1],
  ['?', 2],
  ['!!', 3],
  ['??', 4],
  ['!?', 5],
  ['?!', 6],
  ['□', 7],
  ['=', 10],
  ['∞', 13],
  ['⩲', 14],
  ['+=', 14],
  ['+/=', 14],
  ['⩱', 15],
  ['=+', 15],
  ['=/+', 15],
  ['±', 16],
  ['+/-', 16],
  ['∓', 17],
  ['-/+', 17],
  ['+-', 18],
  ['+−', 18],
  ['-+', 19],
  ['−+', 19],
  ['⨀', 22],
  ['↑', 36],
  ['=∞', 44],
  ['⇆', 132],
  ['∆', 140],
  ['⌓', 142],
  ['N', 146],
  ['TN', 146],
]);

/** The NAG of each glyph that stands alone before a move. */
export const PREFIX_NAGS: ReadonlyMap<string, number> = new Map([
  ['∆', 140],
  ['⌓', 142],
  ['<', 143],
]);

/**
 * Splits the glyphs off the end of a token, the last one first. `length` is what remains: 0 for a token of glyphs
 * alone. An "N" after a long algebraic move, or after a digit or "=", is a knight and not a novelty.
 */
export function splitGlyphs(token: string, parseLalg: boolean): { length: number; nags: number[] } {
  const nags: number[] = [];
  let length = token.length;
  while (length > 0) {
    const ends = [3, 2, 1].map((size) => token.slice(Math.max(0, length - size), length));
    const glyph = ends.find((end) => GLYPH_NAGS.has(end)) ?? '';
    const nag = GLYPH_NAGS.get(glyph);
    const isKnight = glyph === 'N' && length > 1 && (parseLalg || /[\d=]N$/.test(token.slice(0, length)));
    if (!nag || isKnight) break;
    nags.push(nag);
    length -= glyph.length;
  }
  return { length, nags };
}

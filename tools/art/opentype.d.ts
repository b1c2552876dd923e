// The package has no types of its own. These are the few that the fonts need.
declare module 'opentype.js' {
  namespace opentype {
    class Path {
      moveTo(x: number, y: number): void;
      lineTo(x: number, y: number): void;
      curveTo(x1: number, y1: number, x2: number, y2: number, x: number, y: number): void;
      close(): void;
      /** The path as in SVG. */
      toPathData(decimalPlaces: number): string;
    }
    class Glyph {
      constructor(options: { name: string; unicode?: number; advanceWidth: number; path: Path });
      readonly name: string;
      readonly advanceWidth: number;
      readonly path: Path;
      getPath(x: number, baseline: number, fontSize: number): Path;
    }
    /** The glyphs `sub`, one after the other, are shown as the glyph `by`. All are indexes. */
    interface Ligature {
      sub: number[];
      by: number;
    }
    class Font {
      constructor(options: object);
      readonly unitsPerEm: number;
      readonly ascender: number;
      readonly descender: number;
      readonly glyphs: { get(index: number): Glyph };
      readonly substitution: {
        getLigatures(feature: string, script: string): Ligature[];
        add(feature: string, ligature: Ligature): void;
      };
      charToGlyphIndex(character: string): number;
      toArrayBuffer(): ArrayBuffer;
    }
    function parse(font: ArrayBuffer): Font;
  }
  export default opentype;
}

// The package brings no types; these are the few things that the fonts need.
declare module 'opentype.js' {
  namespace opentype {
    class Path {
      moveTo(x: number, y: number): void;
      lineTo(x: number, y: number): void;
      curveTo(x1: number, y1: number, x2: number, y2: number, x: number, y: number): void;
      close(): void;
    }
    class Glyph {
      constructor(options: { name: string; unicode?: number; advanceWidth: number; path: Path });
    }
    class Font {
      constructor(options: object);
      toArrayBuffer(): ArrayBuffer;
    }
  }
  export default opentype;
}

/*
 * Computes a square texture pixel by pixel in Node, then has a browser page encode it. Pixels go
 * to the page and the image comes back as base64 text.
 */
import type { Page } from 'playwright';
import type { Surface } from './board-looks.ts';
import { channels } from './colour.ts';
import { between } from './noise.ts';

const PIXELS_PER_SQUARE = 112;
const QUALITY = 0.72;

/** A surface's texture as a WebP file, `span` squares wide and high. `cut` says where in the material it starts. */
export async function textureFile(
  page: Page,
  { colour, texture }: Required<Pick<Surface, 'colour' | 'texture'>>,
  span: number,
  cut: number,
): Promise<Buffer> {
  const size = span * PIXELS_PER_SQUARE;
  const [ground, grain] = [channels(colour), channels(texture.grain)];
  // Four bytes a pixel. Those that the loop leaves alone keep 255, which means opaque for alpha.
  const pixels = new Uint8ClampedArray(size * size * 4).fill(255);
  for (let pixel = 0; pixel < size * size; pixel++) {
    // Samples the middle of each pixel: with a span of 2 the size is 224, and pixel 225 gives x =
    // 1.5 and y = 1.5.
    const [x, y] = [(pixel % size) + 0.5, Math.floor(pixel / size) + 0.5];
    const share = texture.material(cut + x / PIXELS_PER_SQUARE, cut + y / PIXELS_PER_SQUARE);
    ground.forEach((value, channel) => {
      pixels[pixel * 4 + channel] = between(value, grain[channel] as number, share);
    });
  }
  // Node has no WebP encoder; the browser does.
  const address = await page.evaluate(
    ({ base64, size, quality }) => {
      const bytes = Uint8ClampedArray.from(atob(base64), (byte) => byte.charCodeAt(0));
      const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size });
      canvas.getContext('2d', { alpha: false })?.putImageData(new ImageData(bytes, size), 0, 0);
      return canvas.toDataURL('image/webp', quality);
    },
    { base64: Buffer.from(pixels.buffer).toString('base64'), size, quality: QUALITY },
  );
  // Drops the data URL's prefix up to its comma; base64 itself contains none.
  return Buffer.from(address.slice(address.indexOf(',') + 1), 'base64');
}

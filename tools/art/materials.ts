import { cells, chance, clouds, hills } from './noise.ts';

/** A surface. Returns a point's colour, from 0 for the ground's to 1 for the grain's. One unit is one square. */
export type Material = (x: number, y: number) => number;

const within = (value: number) => value - Math.floor(value);
/** 1 where `distance` is 0, fading out over `width`. */
const line = (distance: number, width: number) => Math.exp(-Math.abs(distance) / width);
/** The light on the slopes of a relief. It comes from the upper left. */
const lit = (height: Material, x: number, y: number) => (height(x, y) - height(x + 0.01, y + 0.01)) * 10;

/** The same material, a quarter turned. */
export const across =
  (material: Material): Material =>
  (x, y) =>
    material(y, x);

/** Sawn wood with `rings` year rings in a square. The greater `figure`, the more the rings bend. */
export const wood =
  (rings: number, figure: number): Material =>
  (x, y) => {
    const ring = within(y * rings + figure * clouds(x * 0.45, y * 1.1, 2) + hills(3, y * rings * 0.7));
    const lateWood = ring < 0.8 ? (ring / 0.8) ** 2 : (1 - ring) / 0.2;
    return 0.45 * (lateWood - 0.33) + 0.24 * hills(x * 2.5, y * 55) + 0.3 * hills(x * 0.5, y * 4);
  };

/** Clouded stone with `veins` to a square. */
export const marble =
  (veins: number): Material =>
  (x, y) => {
    const vein = (slant: number, shift: number) =>
      Math.sin((x * slant + y) * veins * 2 + 3.4 * clouds(x * 0.9 + shift, y * 0.9));
    return 0.4 * clouds(x * 1.6, y * 1.6) + 0.75 * line(vein(0.7, 0), 0.13) + 0.4 * line(vein(-1.3, 40), 0.07) - 0.08;
  };

/** Stone that grew in wavy bands. */
export const banded: Material = (x, y) => {
  const depth = x * 0.9 + y * 2 + 1.5 * clouds(x * 0.6, y * 0.6, 4);
  return 0.55 * hills(depth * 2, 0) + 0.35 * hills(depth * 8, 9);
};

/** Slabs with cracks, `count` to a square's side. */
export const cracked =
  (count: number, roughness: number): Material =>
  (x, y) => {
    const { border, tone } = cells(x * count + 0.2 * clouds(x * 4, y * 4), y * count + 0.2 * clouds(y * 4, x * 4));
    return line(border, 0.012 * (count + 1)) + roughness * (0.6 * tone + clouds(x * 9, y * 9));
  };

/** Crystals of many tones. */
export const granite: Material = (x, y) => 0.75 * cells(x * 22, y * 22).tone ** 3 + 0.25 * clouds(x * 7, y * 7, 2);

/** Pebbled hide, sewn along each square's edge. */
export const leather: Material = (x, y) => {
  const [fromSide, fromTop] = [Math.abs(within(x) - 0.5), Math.abs(within(y) - 0.5)];
  const isThread = within((fromSide > fromTop ? y : x) * 10 - 0.2) < 0.6;
  const seam = isThread ? line(Math.max(fromSide, fromTop) - 0.44, 0.01) : 0;
  return 0.45 * line(cells(x * 15, y * 15).border, 0.15) + 0.3 * clouds(x * 2, y * 2, 3) + 1.3 * seam - 0.15;
};

/** Brushed metal with a streak of light on each square. */
export const brushed: Material = (x, y) =>
  0.3 * hills(x * 1.5, y * 70) + 0.5 * Math.cos((within(x) * 0.85 + within(y) * 0.2) * 2 * Math.PI + 0.6);

/** Metal beaten into small dents. */
export const hammered: Material = (x, y) =>
  0.35 * lit((u, v) => Math.min(cells(u * 5, v * 5).border, 0.6), x, y) + 0.7 * (within(x) + within(y) - 1);

/** Panes with a bevel and a curved gleam. */
export const glass: Material = (x, y) => {
  const [right, down] = [within(x), within(y)];
  const bevel = line(1 - Math.max(right, down), 0.03) - 1.5 * line(Math.min(right, down), 0.03);
  const gleam = 1 / (1 + Math.exp((1.35 - Math.hypot(right - 1.3, down - 1.4)) * 45));
  return bevel - 0.6 * gleam + 0.35 * clouds(x * 0.8, y * 0.8, 2) + 0.15;
};

/** Ripples that the wind has left. */
export const drifted: Material = (x, y) =>
  0.4 * Math.sin((y + 0.35 * x) * 26 + 6 * clouds(x * 1.2, y * 1.2, 2)) + 0.3 * hills(x * 50, y * 50);

/** Plaster, spread with a trowel. */
export const plaster: Material = (x, y) =>
  0.8 * lit((u, v) => Math.tanh(5 * clouds(u * 5, v * 5, 3)) / 5, x, y) + 0.15 * clouds(x * 2, y * 2, 2);

/** Threads over and under each other. */
export const woven: Material = (x, y) => {
  const [column, row] = [Math.floor(x * 16), Math.floor(y * 16)];
  const [place, tone] = (column + row) % 2 ? [x, chance(column, 0)] : [y, chance(0, row)];
  return 0.45 * Math.cos(place * 32 * Math.PI) + 0.4 * tone;
};

/** Short blades that lean this way and that. */
export const lawn: Material = (x, y) =>
  0.45 * hills(x * 34 + y * 9, y * 8) + 0.45 * hills(x * 34 - y * 12, y * 7 + 50) + 0.3 * clouds(x * 2, y * 2, 2);

/** Glowing swirls. */
export const plasma: Material = (x, y) => {
  const swirl = clouds(x * 0.6 + clouds(x * 0.7, y * 0.7 + 9, 2), y * 0.6 + clouds(x * 0.7 + 30, y * 0.7, 2), 2);
  return 0.8 * Math.sin(swirl * 11);
};

/** Blotches in three tones. */
export const blotched: Material = (x, y) => {
  const blotch = (shift: number) => 0.5 + 0.5 * Math.tanh((clouds(x * 2.2 + shift, y * 3.2, 3) - 0.14) * 70);
  return blotch(0) - (1 - blotch(0)) * blotch(60) * 0.8;
};

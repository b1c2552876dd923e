/*
 * Combines each style's family of shapes with one finish and two paints, as plain data that
 * `pieceRules` later turns into a picture. Several styles share a family and differ just in finish
 * and colours, so a change to a family shows in all of them. Optional colours fall back in `paint`
 * or in the drawing code, which is why many entries are short.
 */
import { cherry } from './families/cherry.ts';
import { diagram } from './families/diagram.ts';
import { faceted } from './families/faceted.ts';
import { geometric } from './families/geometric.ts';
import { heraldic } from './families/heraldic.ts';
import { pixel } from './families/pixel.ts';
import { robed } from './families/robed.ts';
import { discs, letters } from './families/signs.ts';
import { skulls } from './families/skulls.ts';
import { slim } from './families/slim.ts';
import { stones } from './families/stones.ts';
import { staring, stout } from './families/stout.ts';
import { thorned } from './families/thorned.ts';
import { tournament } from './families/tournament.ts';
import { ball, bar, type Family, turned } from './figure.ts';
import type { Finish, Paint } from './piece-picture.ts';

/** What one piece style looks like. */
export interface PieceSet {
  /** Undefined if the pieces are invisible. */
  family: Family | undefined;
  /**
   * Both sides share it, so a shading can't be chosen for one side alone. If it has a `plate`,
   * both paints need a `plate` colour too, because `drawPiece` writes that colour into the picture
   * as it is.
   */
  finish: Finish;
  /**
   * `pieceRules` looks the paints up by the side's name, so the names of this field and the next
   * must match the sides 'white' and 'black'.
   */
  white: Paint;
  /**
   * Where a dark figure stands on a dark plate, as in `case`, `condal` and `cielo`, its edge is
   * light, because the outline has to set it off.
   */
  black: Paint;
}

/**
 * The two paints have the same type, so the compiler doesn't notice if they are swapped: white
 * comes first. An undefined family must be passed explicitly, as in `blindfold4`. Its rule then
 * says `none` for the picture, and the finish and paints have no effect.
 */
const set = (family: Family | undefined, finish: Finish, white: Paint, black: Paint): PieceSet => ({
  family,
  finish,
  white,
  black,
});
/**
 * `ink` falls back to `edge`, so a paint with a trim has to spell out the ink even where it equals
 * the edge, as in `belladonna`. Without `trim`, trimmed parts look like the others. There is no
 * parameter for `plate`; styles with one add it by spreading the result into a new object. `shade`
 * shows only if the finish has a shading, so flat styles often repeat the fill.
 */
const paint = (fill: string, shade: string, edge: string, ink = edge, trim?: string): Paint => ({
  fill,
  shade,
  edge,
  ink,
  trim,
});

/**
 * The styles that use this are all flat, so its shade doesn't show until one of them gets a
 * shading. `case` spreads it into a new object to add a plate, which leaves the shared one
 * unchanged.
 */
const PAPER = paint('#fff', '#cfd3d9', '#1b1e23');
/**
 * The ink is given here because the default, the edge's '#0c0e11', would hardly show on so dark a
 * fill. `kosal` replaces it with a duller one, while `goodcomp` and `wiki` add a trim.
 */
const INK = paint('#2a2e35', '#15171b', '#0c0e11', '#eceff3');
/**
 * `blindfold3` uses this for both sides, so a white piece and a black one of the same kind look
 * alike. Fill and shade are equal, so a shading would change nothing.
 */
const GREY = paint('#8b9099', '#8b9099', '#2a2e35');
/**
 * The right half ends on the axis at the tip, y = 43.4, so it needs no closing `H0`. The plate
 * keeps its full size while the figure is scaled by 0.76 and moved down by 5.4. The figure's
 * ground at y = 40 thus lands at 35.8, where the shield is still wide.
 */
const SHIELD = turned('M0 3.4H17.6V26C17.6 36.6 11 41 0 43.4');

/** The piece styles by name. */
export const PIECE_SETS: Record<string, PieceSet> = {
  'merida-gradient': set(
    diagram,
    { shading: 'slope', edge: 1.5 },
    paint('#fff', '#d3d8de', '#22262c', '#3a4049'),
    paint('#5b626d', '#22262c', '#0c0e11', '#c9ced6'),
  ),
  merida: set(diagram, { edge: 1.5 }, PAPER, paint('#111', '#111', '#000', '#fff')),
  'goodcomp-gradient': set(
    stout,
    { shading: 'glossy', edge: 1.5, grounded: true },
    paint('#fffdf5', '#e3cda0', '#4a3319'),
    paint('#85603f', '#33200f', '#1c1006', '#f0dfc0'),
  ),
  goodcomp: set(stout, { edge: 1.8 }, PAPER, { ...INK, trim: '#4a505a' }),
  alpha: set(
    geometric,
    { edge: 2 },
    paint('#fbfaf6', '#fbfaf6', '#15171b'),
    paint('#15171b', '#15171b', '#15171b', '#fff'),
  ),
  case: set(
    diagram,
    { edge: 1.7, plate: bar(18.4, 4.1, 36.8, 6) },
    { ...PAPER, plate: '#f2e6cb' },
    { ...paint('#15171b', '#15171b', '#f2e6cb'), plate: '#38322b' },
  ),
  leipzig: set(
    heraldic,
    { shading: 'hatched', edge: 1.3 },
    paint('#fffef9', '#55504a', '#1a1713'),
    paint('#1f1c18', '#948d80', '#0d0b09', '#f4efe2'),
  ),
  maya: set(
    pixel,
    { shading: 'split', edge: 2.6, blocky: true },
    paint('#fff6dc', '#f0dcaa', '#3b2a14', '#c2622d'),
    paint('#1c5c4d', '#124237', '#061a15', '#7fdcb8'),
  ),
  wiki: set(tournament, { edge: 1.5 }, PAPER, { ...INK, trim: '#666d78' }),
  condal: set(
    heraldic,
    { edge: 1.6, plate: SHIELD },
    { ...paint('#fff', '#fff', '#3a2a10'), plate: '#f6dd8f' },
    { ...paint('#1a1214', '#1a1214', '#f0cf7a'), plate: '#6b1622' },
  ),
  kingdom: set(
    heraldic,
    { shading: 'rim', edge: 1.3 },
    paint('#fff', '#dcd8cf', '#3d2f12', '#3d2f12', '#f2cf63'),
    paint('#33384a', '#1d2130', '#0a0c14', '#f0dca0', '#8f6a1e'),
  ),
  belladonna: set(
    slim,
    { shading: 'slope', edge: 1.2 },
    paint('#fff', '#e6d8f3', '#3d2057', '#3d2057', '#d3b6ee'),
    paint('#5d3485', '#28113f', '#150722', '#e6d8f3', '#8d5cbd'),
  ),
  amarena: set(
    cherry,
    { shading: 'glossy', edge: 1.3 },
    paint('#fffdf9', '#efd6c2', '#4c1420'),
    paint('#c93a55', '#5e0d20', '#33060f', '#ffd9cf'),
  ),
  'amarena-black': set(
    cherry,
    { shading: 'glossy', edge: 1.3 },
    paint('#fff', '#d9d9e0', '#1d1a20', '#1d1a20', '#e0607a'),
    paint('#625c68', '#141116', '#070508', '#eee8f0', '#b82745'),
  ),
  padre: set(
    robed,
    { edge: 1.4 },
    paint('#fffaf0', '#fffaf0', '#3a2817', '#3a2817', '#ead8b4'),
    paint('#3c2a1c', '#3c2a1c', '#150d06', '#f3e3c3', '#6a4a2e'),
  ),
  cielo: set(
    geometric,
    { edge: 1.7, plate: ball(0, 22.5, 20) },
    { ...paint('#fff', '#fff', '#1c4670'), plate: '#d3ebfc' },
    { ...paint('#0b1c36', '#0b1c36', '#cfe7fb'), plate: '#1c3d6e' },
  ),
  'ebony-and-ivory': set(
    tournament,
    { shading: 'polished', edge: 1.1, grounded: true },
    paint('#fffef6', '#d6c8a4', '#4f442b'),
    paint('#5d5955', '#0f0e0d', '#050505', '#cfc8bd'),
  ),
  cardinal: set(
    robed,
    { shading: 'rim', edge: 1.3, grounded: true },
    paint('#fff', '#e4d9da', '#7a1420', '#a3162a'),
    paint('#2d272a', '#161214', '#0a0708', '#ffe3dc', '#961628'),
  ),
  gioco: set(
    stout,
    { shading: 'rim', edge: 1.5 },
    paint('#fff7d1', '#f8dc82', '#5a3a08', '#5a3a08', '#ffb648'),
    paint('#1f5468', '#133949', '#071c25', '#d5f4fa', '#1f8f9e'),
  ),
  governor: set(
    tournament,
    { shading: 'split', edge: 1.3 },
    paint('#fff', '#dde3ee', '#1a2547', '#1a2547', '#e9c45c'),
    paint('#2f437d', '#1a2650', '#080d20', '#f0d68a', '#c39a33'),
  ),
  maestro: set(
    slim,
    { shading: 'polished', edge: 1.4, grounded: true },
    paint('#fff', '#dfe1e4', '#111'),
    paint('#4e5157', '#08090a', '#000', '#fff', '#e8e8e8'),
  ),
  staunty: set(
    tournament,
    { shading: 'rim', edge: 1.3 },
    paint('#fbe7b8', '#e3bd78', '#4b2f10'),
    paint('#69351f', '#421e10', '#1d0b04', '#f1cf9f'),
  ),
  kosal: set(faceted, { edge: 1.5 }, PAPER, { ...INK, ink: '#aab0ba' }),
  letters: set(letters, { edge: 1.4 }, PAPER, paint('#15171b', '#15171b', '#15171b')),
  blindfold1: set(discs(15, 9), { edge: 1.5 }, PAPER, INK),
  blindfold2: set(discs(12), { edge: 1.5 }, PAPER, INK),
  blindfold3: set(discs(12), { edge: 1.5 }, GREY, GREY),
  blindfold4: set(undefined, { edge: 0 }, GREY, GREY),
  celtic: set(
    stones,
    { shading: 'slope', edge: 1.3 },
    paint('#fdfdf5', '#dfe3cd', '#25381f', '#3f6b39'),
    paint('#37603c', '#172e1c', '#08140a', '#dcc777'),
  ),
  eyes: set(
    staring,
    { edge: 1.5 },
    paint('#fff4ea', '#fff4ea', '#2a2230'),
    paint('#423a52', '#423a52', '#14101b', '#ded6ee'),
  ),
  fantasy: set(
    thorned,
    { shading: 'rim', edge: 1.2 },
    paint('#fbfeff', '#c6e2ef', '#1d3648', '#1d3648', '#63c6ee'),
    paint('#3a2f38', '#1e171d', '#0b070a', '#ffb45e', '#e0552a'),
  ),
  skulls: set(
    skulls,
    { shading: 'rim', edge: 1.3 },
    paint('#fdfaf0', '#ddd4bd', '#26211a'),
    paint('#3a3b40', '#222327', '#09090b', '#e4e0d4'),
  ),
  spatial: set(
    faceted,
    { shading: 'split', edge: 1.1, grounded: true },
    paint('#fff', '#bfe6ec', '#17485a', '#5ba3b5'),
    paint('#454597', '#1f1e55', '#0b0a26', '#9696e6'),
  ),
};

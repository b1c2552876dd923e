/*
 * Gives every board style its light and its dark squares, as plain data built when the module
 * loads. A square is a flat colour, a gradient or a material with a grain, and small builders turn
 * each of these into a `Surface`, which are then paired into a `BoardLook`. The data goes two
 * ways: `boardRules` turns colours and gradients into CSS, while the art script has the textured
 * surfaces drawn as image files. Both use the style name, so a key here has to match the name in
 * the list of board styles, or the script finds no look and draws nothing.
 */
import {
  across,
  banded,
  blotched,
  brushed,
  cracked,
  drifted,
  glass,
  granite,
  hammered,
  lawn,
  leather,
  type Material,
  marble,
  plasma,
  plaster,
  wood,
  woven,
} from './materials.ts';

/** The light or the dark squares of a board. */
export interface Surface {
  /** The ground colour, which also shows until a texture has arrived. */
  colour: string;
  /** A CSS gradient over the ground. */
  gradient?: string;
  /**
   * A texture wins over a gradient in `boardRules`, so a surface with both would never show its
   * gradient. The builders below set at most one of them.
   */
  texture?: { material: Material; grain: string };
}

/** What one board style looks like. */
export interface BoardLook {
  light: Surface;
  /**
   * Unless `whiteCoords` is set, the ground colour of the dark squares alone decides whether their
   * coordinates are white; a gradient's end and a grain are not looked at. The brown "#85614a" has
   * a luminance of about 0.14, below the limit of 0.19, and gets white text, while the blue
   * "#68a0c2" has about 0.32 and does not. The colour needs the six-digit form, as `channels` cuts
   * it at fixed places.
   */
  dark: Surface;
  /** Whether the coordinates are white on the light squares, too. */
  whiteCoords?: boolean;
}

const flat = (light: string, dark: string): BoardLook => ({ light: { colour: light }, dark: { colour: dark } });
/**
 * The start colour doubles as the ground, so the gradient begins at the top left in exactly the
 * colour that shows without it, and the choice of text colour rests on that start.
 */
const fading = (colour: string, end: string): Surface => ({
  colour,
  gradient: `linear-gradient(135deg, ${colour}, ${end})`,
});
/**
 * The ink fades into the ground over the first 30% of a period, rests there until 70% and returns
 * to ink at the end, so one repeat joins the next without a hard edge. A period of 6.25 puts the
 * stops at 1.875%, 4.375% and 6.25%, and 16 periods fill the gradient line; 7.143 gives about 14.
 * The angle sets the direction in which the stripes follow each other, not the one in which they
 * run.
 */
const ruled = (colour: string, ink: string, angle: number, period: number): Surface => ({
  colour,
  gradient: `repeating-linear-gradient(${angle}deg, ${ink} 0, ${colour} ${period * 0.3}% ${period * 0.7}%, ${ink} ${period}%)`,
});
/**
 * The colour reaches both the CSS and the drawn picture, but material and grain reach the picture
 * alone, so a change to them shows once the textures are drawn again.
 */
const of = (material: Material, colour: string, grain: string): Surface => ({ colour, texture: { material, grain } });
/**
 * Leaves `whiteCoords` unset; a style that wants it spreads this result and adds the flag, as
 * camouflage does.
 */
const both = (light: Surface, dark: Surface): BoardLook => ({ light, dark });

/** The board styles by name. */
export const BOARD_LOOKS: Record<string, BoardLook> = {
  'blue-gradient': both(fading('#eaeff4', '#dbe3eb'), fading('#8ba1b6', '#768ea6')),
  blue: flat('#d7e6f2', '#68a0c2'),
  'brown-standard': flat('#edd6ae', '#b58557'),
  'brown-cream': flat('#fff7e0', '#c9a07a'),
  brown: flat('#cdb396', '#85614a'),
  mint: flat('#effbf3', '#84c7ab'),
  'green-white': flat('#fbfcf8', '#55966a'),
  green: flat('#e6e9c4', '#7f9b58'),
  'teal-gradient': both(fading('#e4f4f1', '#c6e3df'), fading('#62aeab', '#3f8e8f')),
  'blue-plastic': flat('#f7f3e3', '#38659a'),
  'cadet-grey-gradient': both(fading('#d5dfdf', '#bccacb'), fading('#7f979a', '#657e83')),
  'white-grey': both(fading('#ffffff', '#f0f0ee'), fading('#b1b4b8', '#a2a5aa')),
  'grey-gradient': both(fading('#efefef', '#c9c9c9'), fading('#a0a0a0', '#757575')),
  grey: flat('#b9b9b9', '#6c6c6c'),
  'light-grey': flat('#ebeae7', '#b9b7b2'),
  'cracked-stone': both(of(cracked(1.7, 0.25), '#ddd7ca', '#a0988a'), of(cracked(1.7, 0.25), '#958d80', '#5c554b')),
  granite: both(of(granite, '#dcd3d0', '#b3a5a3'), of(granite, '#85868c', '#595a61')),
  'marble-brown': both(of(marble(1), '#f0e4d2', '#c9ad88'), of(marble(1.2), '#a47d5e', '#d2b595')),
  'marble-green': both(of(marble(1), '#e9eee4', '#aebfac'), of(marble(1.3), '#47735a', '#87ad94')),
  'cold-sea': both(of(banded, '#d5ebe6', '#b3d6d1'), of(banded, '#5c9d98', '#3f7f80')),
  'marble-red': both(of(marble(0.7), '#f4e6df', '#d5aca1'), of(marble(0.9), '#a5524a', '#d0938a')),
  leather: both(of(leather, '#e3c398', '#b8915f'), of(leather, '#955a39', '#633720')),
  metal: both(of(brushed, '#d8dce1', '#bcc2ca'), of(across(brushed), '#868e99', '#6a727e')),
  'glass-orange': both(of(glass, '#fde6c4', '#f3cc98'), of(glass, '#e58a35', '#c76a1c')),
  'wood-dark': both(of(wood(7, 2), '#c49a6c', '#9f7448'), of(across(wood(7, 2)), '#7d5134', '#57341e')),
  'wood-dark2': both(fading('#d6ab84', '#bf8f68'), fading('#9c5840', '#7a3f2d')),
  'wood-light': both(of(across(wood(9, 1.5)), '#f6e8cb', '#e0caa1'), of(across(wood(9, 1.5)), '#d1ac76', '#b28a52')),
  'wood-medium': both(of(wood(6, 1.5), '#e4c598', '#c79f6a'), of(wood(6, 1.5), '#b07c48', '#875628')),
  'wood-pine': both(of(wood(4, 5), '#f5dfa8', '#dbb56f'), of(across(wood(4, 5)), '#d09646', '#a2651f')),
  wallnut: both(of(wood(5, 7), '#d6c3a8', '#b39c7d'), of(wood(5, 9), '#7b6450', '#524030')),
  'cherry-maple': both(of(wood(8, 3), '#f7e6cb', '#e3c9a3'), of(across(wood(6, 4)), '#a5553a', '#7b3521')),
  'wood-pine2': both(of(across(wood(3, 6)), '#e9e1cd', '#c6b99a'), of(across(wood(3, 6)), '#a89a78', '#7c6d4c')),
  'porcelain-green': both(of(cracked(4, 0.05), '#f5f9f1', '#ccdac9'), of(cracked(4, 0.05), '#8fb89a', '#648f73')),
  'grey-diagonals': both({ colour: '#efeadb' }, ruled('#c9c4b6', '#858178', -45, 6.25)),
  'book-grey-diagonals': both({ colour: '#ffffff' }, ruled('#f6f6f6', '#7d8188', 45, 7.143)),
  'sand-snow': both(of(plaster, '#f5f9fd', '#dde8f4'), of(drifted, '#cfb07a', '#b3915a')),
  stucco: both(of(plaster, '#f0e2d3', '#d2bfab'), of(plaster, '#c48a74', '#a06853')),
  fabric: both(of(woven, '#e3ddd0', '#c9c1af'), of(woven, '#7887a3', '#5d6c89')),
  'gold-silver': both(of(hammered, '#dfe2e6', '#c2c7ce'), of(hammered, '#c5a03e', '#a37d22')),
  grass: both(of(lawn, '#c2dc94', '#a2c470'), of(lawn, '#62984a', '#447a32')),
  'green-plasma': both(of(plasma, '#d0f0cd', '#bde8c0'), of(plasma, '#45a06d', '#339066')),
  camouflage: { ...both(of(blotched, '#b8b389', '#a5a476'), of(blotched, '#66704a', '#535c3b')), whiteCoords: true },
};

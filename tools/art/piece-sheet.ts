import { DEFAULT_PIECE_STYLE, PIECE_STYLES } from '../../src/board/view/piece-styles.ts';
import { KINDS } from './figure.ts';
import { drawPiece, pictureOf } from './piece-picture.ts';
import type { PieceSet } from './piece-sets.ts';

const BLINDFOLDS = PIECE_STYLES.map(({ name }) => name).filter((name) => name.startsWith('blindfold'));
/** Players must see the pieces that a promotion offers, even in a blindfold style. */
const NOT_OFFERED = ':not(.ov-promotion-piece-holder *)';

function selector(style: string, piece: string): string {
  // The default pieces need no style class. They show while another sheet is loading, or if it fails to load. With
  // "html", their rules win over the one for all pieces and lose to those of any other style, in whatever order the
  // sheets come.
  if (style === DEFAULT_PIECE_STYLE) return `html ${piece}`;
  return `.ov-piece-style-${style} ${piece}${BLINDFOLDS.includes(style) ? NOT_OFFERED : ''}`;
}

/** Hides the default pieces while the sheet of a blindfold style is missing. They would give the position away. */
function blindfoldRule(): string {
  const boards = BLINDFOLDS.map((style) => `.ov-piece-style-${style}`).join(', ');
  return `:is(${boards}) .ov-pieceClass:where(${NOT_OFFERED}) { background-image: none; }`;
}

const dataUrl = (svg: string) => `url("data:image/svg+xml,${svg.replace(/[#%<>]/g, encodeURIComponent)}")`;

const PIECES = (['white', 'black'] as const).flatMap((side) => KINDS.map((kind) => ({ side, kind })));
const classes = PIECES.map(({ side, kind }) => `.ov-piece-${side}${kind}`);

/** Shows each piece's part of a picture. The element must be a square. */
function placeRules(): string[] {
  const place = (index: number) => ((index * 100) / (classes.length - 1)).toFixed(3);
  return [
    `${classes.join(', ')} { background-size: ${classes.length * 100}% 100%; }`,
    ...classes.map((name, index) => `${name} { background-position: ${place(index)}% 0; }`),
  ];
}

/**
 * The CSS rules of a piece style. They contain the picture, so that all pieces arrive at once. It is a single one, because
 * browsers take several milliseconds to open an SVG picture, however small it is.
 */
export function pieceRules(style: string, { family, finish, ...paints }: PieceSet): string[] {
  const pieces = family && PIECES.map(({ side, kind }, place) => drawPiece(place, family[kind], finish, paints[side]));
  const picture = pieces ? dataUrl(pictureOf(pieces)) : 'none';
  const rule = `${classes.map((name) => selector(style, name)).join(', ')} { background-image: ${picture}; }`;
  return style === DEFAULT_PIECE_STYLE ? [...placeRules(), rule, blindfoldRule()] : [rule];
}

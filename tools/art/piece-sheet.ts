import { DEFAULT_PIECE_STYLE, PIECE_STYLES } from '../../src/board/view/piece-styles.ts';
import { KINDS } from './figure.ts';
import { piecePicture } from './piece-picture.ts';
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

/** The CSS rules of a piece style. They contain the pictures, so that all twelve arrive at once. */
export function pieceRules(style: string, set: PieceSet): string[] {
  const rules = (['white', 'black'] as const).flatMap((side) =>
    KINDS.map((kind) => {
      const picture = set.family ? dataUrl(piecePicture(set.family[kind], set.finish, set[side])) : 'none';
      return `${selector(style, `.ov-piece-${side}${kind}`)} { background-image: ${picture}; }`;
    }),
  );
  return style === DEFAULT_PIECE_STYLE ? [...rules, blindfoldRule()] : rules;
}

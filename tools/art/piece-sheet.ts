import { DEFAULT_PIECE_STYLE, PIECE_STYLES } from '../../src/board/view/piece-styles.ts';
import { KINDS } from './figure.ts';
import { piecePicture } from './piece-picture.ts';
import type { PieceSet } from './piece-sets.ts';

const BLINDFOLDS = PIECE_STYLES.map(({ name }) => name).filter((name) => name.startsWith('blindfold'));
/** Even a blindfolded player has to see what he promotes to. */
const NOT_OFFERED = ':not(.ov-promotion-piece-holder *)';

function selector(style: string, piece: string): string {
  // The default pieces ask for no style, so they stand in wherever another sheet is late or lost. With "html" they
  // weigh more than the rule for all pieces and less than any style, in whichever order the sheets come.
  if (style === DEFAULT_PIECE_STYLE) return `html ${piece}`;
  return `.ov-piece-style-${style} ${piece}${BLINDFOLDS.includes(style) ? NOT_OFFERED : ''}`;
}

/** The default pieces never stand in for a blindfold style: they would give the position away. */
function blindfoldRule(): string {
  const boards = BLINDFOLDS.map((style) => `.ov-piece-style-${style}`).join(', ');
  return `:is(${boards}) .ov-pieceClass:where(${NOT_OFFERED}) { background-image: none; }`;
}

const dataUrl = (svg: string) => `url("data:image/svg+xml,${svg.replace(/[#%<>]/g, encodeURIComponent)}")`;

/** The rules of a piece style. The pictures stand in them, so all twelve arrive at once. */
export function pieceRules(style: string, set: PieceSet): string[] {
  const rules = (['white', 'black'] as const).flatMap((side) =>
    KINDS.map((kind) => {
      const picture = set.family ? dataUrl(piecePicture(set.family[kind], set.finish, set[side])) : 'none';
      return `${selector(style, `.ov-piece-${side}${kind}`)} { background-image: ${picture}; }`;
    }),
  );
  return style === DEFAULT_PIECE_STYLE ? [...rules, blindfoldRule()] : rules;
}

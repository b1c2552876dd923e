import { DEFAULT_PIECE_STYLE } from '../../src/board/view/piece-styles.ts';
import { KINDS } from './figure.ts';
import { piecePicture } from './piece-picture.ts';
import type { PieceSet } from './piece-sets.ts';

function selector(style: string, piece: string): string {
  // The default pieces ask for no style, so they stand in wherever another sheet is late or lost. With "html" they
  // weigh more than the rule for all pieces and less than any style, in whichever order the sheets come.
  if (style === DEFAULT_PIECE_STYLE) return `html ${piece}`;
  // Even a blindfolded player has to see what he promotes to.
  const except = style.startsWith('blindfold') ? ':not(.ov-promotion-piece-holder *)' : '';
  return `.ov-piece-style-${style} ${piece}${except}`;
}

const dataUrl = (svg: string) => `url("data:image/svg+xml,${svg.replace(/[#%<>]/g, encodeURIComponent)}")`;

/** The rules of a piece style. The pictures stand in them, so all twelve arrive at once. */
export function pieceRules(style: string, set: PieceSet): string[] {
  return (['white', 'black'] as const).flatMap((side) =>
    KINDS.map((kind) => {
      const picture = set.family ? dataUrl(piecePicture(set.family[kind], set.finish, set[side])) : 'none';
      return `${selector(style, `.ov-piece-${side}${kind}`)} { background-image: ${picture}; }`;
    }),
  );
}

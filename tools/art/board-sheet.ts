import { DEFAULT_BOARD_STYLE } from '../../src/board/view/board-styles.ts';
import type { BoardLook } from './board-looks.ts';
import { wantsWhiteText } from './colour.ts';

/** The two colours of squares, as their classes name them. */
export const SHADES = ['light', 'dark'] as const;

/** The path of a texture in src/styles. */
export const texturePath = (style: string, shade: string): string => `img/${style}-${shade}.webp`;

/** The edge keeps a white coordinate readable when its square is marked in a light colour. */
const WHITE_LABEL = 'color: #fff; stroke: #15171b; stroke-width: 2; stroke-linejoin: round; paint-order: stroke;';

function coordsRules(board: string, { dark, whiteCoords }: BoardLook): string[] {
  if (whiteCoords) return [`${board} :is(.ov-coord-row, .ov-coord-column) { ${WHITE_LABEL} }`];
  // Whichever way a board is turned, its lower left square is dark.
  const onDark = ':is(.ov-coord-row:nth-child(even), .ov-coord-column:nth-child(odd))';
  return wantsWhiteText(dark.colour) ? [`${board} ${onDark} { ${WHITE_LABEL} }`] : [];
}

/** The CSS rules of a board style. The rules for marks on squares win over them. */
export function boardRules(style: string, look: BoardLook): string[] {
  const board = `.ov-board-style-${style}`;
  const squares = SHADES.map((shade) => {
    const { colour, gradient, texture } = look[shade];
    const image = texture ? `url("../${texturePath(style, shade)}")` : (gradient ?? 'none');
    // The default squares need no style class. They show while another sheet is loading, or if it fails to load.
    const selector =
      style === DEFAULT_BOARD_STYLE ? `:where(.ov-square-${shade})` : `:where(${board}) .ov-square-${shade}`;
    return `${selector} { background-color: ${colour}; background-image: ${image}; }`;
  });
  return [...squares, ...coordsRules(board, look)];
}

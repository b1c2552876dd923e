import { BoardState } from '../../src/chess/board-state.ts';
import { html, type Markup } from '../../src/foundation/markup.ts';

/** Solid symbols for both colours, which the page's style tells apart. */
const MEN: Record<string, string> = { k: '♚', q: '♛', r: '♜', b: '♝', n: '♞', p: '♟' };
const AS_TEXT = '\u{fe0e}'; // otherwise phones draw the pawn as an emoji

/** A position for the service's plain pages, seen by Black if `flip`. Undefined if the FEN can't be read. */
export function diagram(fen: string, flip = false): Markup | undefined {
  const [placement = ''] = fen.split(' ');
  if (!BoardState.parseFen(fen).state) return undefined;
  const squares = [...placement.replaceAll('/', '').replace(/\d/g, (count) => ' '.repeat(Number(count)))];
  const men = (flip ? squares.reverse() : squares).map((letter) => {
    const man = MEN[letter.toLowerCase()];
    return html`<i class="${letter in MEN ? 'black' : 'white'}">${man && `${man}${AS_TEXT}`}</i>`;
  });
  return html`<div class="board" role="img" aria-label="${fen}">${men}</div>`;
}

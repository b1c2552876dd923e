import type MarkdownIt from 'markdown-it';
import { restrictBlock } from './markdown-rules.ts';

/**
 * Matches a move after its number, in any language and perhaps emphasised. Also matches a line that is only a number or
 * a list marker.
 */
const NO_LIST_ITEM =
  /^(?:\d+\.\s+[*_\\]*(?:\.\.|…|[O0]-[O0]|[\p{Lu}♔-♟]?[a-h]?[1-8]?[x:]?[a-h][1-8])|(?:\d+\.|[-+*])\s*$)/u;

/** Whether a line looks like the item of a list but isn't one. */
export function isChessProse(line: string): boolean {
  return NO_LIST_ITEM.test(line);
}

/** Keeps a markdown parser from changing the meaning of what chess players write. */
export function keepChessProse(parser: MarkdownIt): void {
  restrictBlock(parser, 'list', (line, state) => state.listIndent >= 0 || !isChessProse(line));

  // The parser's own rule would turn the evaluation "+-" into "±", and the "(c)" of "(a), (b), (c)" into "©".
  parser.core.ruler.at('replacements', (state) => {
    for (const { children } of state.tokens) {
      children?.forEach((token, i) => {
        const isAddress = children[i - 1]?.type === 'link_open' && children[i - 1]?.info === 'auto';
        if (token.type === 'text' && !isAddress) token.content = typeset(token.content);
      });
    }
  });
}

/** Sets minus signs, dashes and ellipses. The dots in "12...Nf6" and the null move in "12.--" stay. */
function typeset(text: string): string {
  return text
    .replace(/\+--?|--?\+/g, (verdict) => verdict.replaceAll('-', '−'))
    .replace(/(?<![-.])---?(?!-)/g, (dash) => (dash === '--' ? '–' : '—'))
    .replace(/(?<![\d.])\.{3}(?!\.)/g, '…');
}

import type MarkdownIt from 'markdown-it';
import type { Options } from 'markdown-it';
import { restrictBlock } from './markdown-rules.ts';

const DEEPEST_NESTING = 20;
const MOST_COLUMNS = 30;
const MOST_FORMS_IN_A_LINE = 100;
const LONGEST_WORD = 2000;

/** Keeps a text that was made for the purpose from stalling the page. */
export function limitWork(parser: MarkdownIt): void {
  // Each level of a quotation reads all its lines again.
  parser.set({ maxNesting: DEEPEST_NESTING } as Options);
  // Each row of a table is filled up to the width of its head.
  restrictBlock(parser, 'table', (head) => head.split('|').length <= MOST_COLUMNS);
  // Such a paragraph is shown as it was typed.
  parser.core.ruler.after('block', 'costly-paragraphs', (state) => {
    for (const token of state.tokens) {
      if (token.type !== 'inline' || !isCostly(token.content)) continue;
      token.children = [Object.assign(new state.Token('text', '', 0), { content: token.content })];
      token.content = '';
    }
  });
}

/** The rest of a word is searched anew for the end of each address in it, the rest of a line for each chess form. */
function isCostly(text: string): boolean {
  return (
    text.split(/[ \n]/).some((word) => word.length > LONGEST_WORD) ||
    text.split('\n').some((line) => line.split(/\[moves|\[fen/).length > MOST_FORMS_IN_A_LINE)
  );
}

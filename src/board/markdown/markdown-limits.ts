import type MarkdownIt from 'markdown-it';
import type { Options, StateBlock } from 'markdown-it';
import { restrictBlock } from './markdown-rules.ts';

const MAX_NESTING = 20;
const MAX_COLUMNS = 30;
const MAX_ROWS = 100;
const MAX_QUOTED_LINES = 500;
const MAX_BOARDS = 20;
const MAX_FORMS_IN_A_LINE = 100;
const MAX_WORD_LENGTH = 2000;
const MAX_PARAGRAPH_LENGTH = 10_000;
/** The type of a token whose text is shown as typed. */
const AS_TYPED = 'as-typed';
const BOARDS = new Set(['moves-inline', 'fen-inline', 'pgn-block']);

/** Limits the parser's work, so that a malicious text can't stall the page. */
export function limitWork(parser: MarkdownIt): void {
  // For each level of a quotation, the parser reads all its lines again.
  parser.set({ maxNesting: MAX_NESTING } as Options);
  restrictBlock(parser, 'table', isModestTable);
  restrictBlock(parser, 'blockquote', isModestQuotation);
  parser.renderer.rules[AS_TYPED] = (tokens, i) => parser.utils.escapeHtml(tokens[i]?.content ?? '');
  parser.core.ruler.after('block', 'costly-paragraphs', (state) => {
    for (const token of state.tokens) {
      if (token.type !== 'inline' || !isCostly(token.content)) continue;
      token.children = [Object.assign(new state.Token(AS_TYPED, '', 0), { content: token.content })];
      token.content = '';
    }
  });
  // Each board has hundreds of elements. Those above the limit are shown as text.
  parser.core.ruler.push('boards', ({ tokens }) => {
    const boards = tokens.flatMap((token) => [token, ...(token.children ?? [])]).filter(({ type }) => BOARDS.has(type));
    for (const token of boards.slice(MAX_BOARDS)) token.type = token.block ? 'code_block' : AS_TYPED;
  });
}

/**
 * Whether a table is small, with at least as many characters as cells. The parser fills each row up to the width of the
 * head, so a short text could make a huge table.
 */
function isModestTable(head: string, state: StateBlock, line: number): boolean {
  const columns = head.split('|').length;
  if (columns > MAX_COLUMNS) return false;
  let end = line;
  while (end < state.lineMax && !state.isEmpty(end)) if (++end - line > MAX_ROWS) return false;
  return (state.eMarks[end - 1] ?? 0) - (state.bMarks[line] ?? 0) >= columns * (end - line);
}

/** Whether a quotation is short. The parser reads each one on to the next empty line, even if it ends before. */
function isModestQuotation(_text: string, state: StateBlock, line: number): boolean {
  let end = line;
  while (end < state.lineMax && !state.isEmpty(end)) if (++end - line > MAX_QUOTED_LINES) return false;
  return true;
}

/**
 * Whether a paragraph takes too much work. The parser searches the rest of a word for each address in it, and the rest
 * of a line for each chess block. It copies the paragraph for each address and each emoji.
 */
function isCostly(text: string): boolean {
  return (
    text.split(/[ \n]/).some((word) => word.length > MAX_WORD_LENGTH) ||
    text.split('\n').some((line) => line.split(/\[moves|\[fen/).length > MAX_FORMS_IN_A_LINE) ||
    text.replace(/\[(moves|fen).*?\[\/\1\]/g, '').length > MAX_PARAGRAPH_LENGTH
  );
}

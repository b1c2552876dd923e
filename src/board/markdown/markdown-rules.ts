import MarkdownIt, { type StateBlock } from 'markdown-it';

/** The text of a line without the blanks at its beginning. */
export function lineAt(state: StateBlock, line: number): string {
  return state.src.slice((state.bMarks[line] ?? 0) + (state.tShift[line] ?? 0), state.eMarks[line]);
}

/** The blocks that each of these rules may interrupt. They must be given again when a rule is replaced. */
const ENDS = {
  list: ['paragraph', 'reference', 'blockquote'],
  table: ['paragraph', 'reference'],
  blockquote: ['paragraph', 'reference', 'blockquote', 'list'],
  reference: [],
};

/** Lets a list, a table, a quotation or the definition of a link begin only on the lines that `allows` accepts. */
export function restrictBlock(
  parser: MarkdownIt,
  name: keyof typeof ENDS,
  allows: (text: string, state: StateBlock, line: number) => boolean,
): void {
  // The library can't return a single rule, only all that a parser has enabled. In this parser, it comes first.
  const [rule] = new MarkdownIt('zero').enable(name).block.ruler.getRules('');
  parser.block.ruler.at(
    name,
    (state, line, ...rest) => allows(lineAt(state, line), state, line) && Boolean(rule?.(state, line, ...rest)),
    { alt: ENDS[name] },
  );
}

/** "5.cd" is a pawn that takes, not a host in the Congo. */
const PAWN_CAPTURE = /^http:\/\/\d+\.[a-h]{2}$/;

/**
 * Whether a link or picture may have this address. Other schemes than those of the web are refused: on a phone, they
 * start apps and calls.
 */
export function isSafeLink(address: string): boolean {
  return /^https?:/i.test(address) ? !PAWN_CAPTURE.test(address) : !/^[a-z][a-z\d+.-]*:/i.test(address);
}

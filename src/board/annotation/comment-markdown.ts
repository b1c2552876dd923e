import MarkdownIt from 'markdown-it';
import {
  defaultMarkdownParser,
  defaultMarkdownSerializer,
  MarkdownParser,
  MarkdownSerializer,
  schema as markdownSchema,
} from 'prosemirror-markdown';
import { type Node, Schema } from 'prosemirror-model';
import { readPgnBlocks } from '../markdown/chess-blocks.ts';
import { isChessProse, keepChessProse } from '../markdown/chess-prose.ts';
import { isSafeLink } from '../markdown/markdown-rules.ts';
import { webAddress } from './web-address.ts';

const { nodes, marks } = markdownSchema.spec;

/** Reads a pasted link or picture, unless it leads elsewhere than to the web. A link's text stays in any case. */
function pasted(tag: string, address: string, ...texts: string[]) {
  const getAttrs = (element: HTMLElement) => {
    const safe = webAddress(element.getAttribute(address) ?? '');
    const others = Object.fromEntries(texts.map((name) => [name, element.getAttribute(name)]));
    return safe ? { ...others, [address]: safe } : false;
  };
  return [{ tag, getAttrs }];
}

/** What a comment can hold: all that Markdown has. A `soft` break is a plain end of a line, as between a table's rows. */
export const commentSchema = new Schema({
  nodes: nodes
    .update('image', {
      ...nodes.get('image'),
      parseDOM: pasted('img', 'src', 'title', 'alt'),
      toDOM: ({ attrs }) => ['img', { referrerpolicy: 'no-referrer', ...attrs }],
    })
    .update('hard_break', { ...nodes.get('hard_break'), attrs: { soft: { default: false } } })
    // An underlined heading may have several lines, and the parser drops a block whose content doesn't fit.
    .update('heading', { ...nodes.get('heading'), content: 'inline*' }),
  marks: marks.update('link', { ...marks.get('link'), parseDOM: pasted('a', 'href', 'title') }),
});

// It reads as the move list does. Entities and the definitions of links stay text, or they would not be written back.
const tokenizer = new MarkdownIt('commonmark', { html: false }).disable(['entity', 'reference']);
tokenizer.validateLink = isSafeLink;
keepChessProse(tokenizer);
readPgnBlocks(tokenizer);

/** Marks a block of code that is a game. As a paragraph it would lose its lines and its straight quotes. */
const GAME = '[pgn]';

const parser = new MarkdownParser(commentSchema, tokenizer, {
  ...defaultMarkdownParser.tokens,
  softbreak: { node: 'hard_break', attrs: { soft: true } },
  'pgn-block': { block: 'code_block', attrs: { params: GAME }, noCloseToken: true },
});

const nodeWriters: MarkdownSerializer['nodes'] = {
  ...defaultMarkdownSerializer.nodes,
  hard_break(state, node, ...place) {
    if (node.attrs.soft) state.write('\n');
    else defaultMarkdownSerializer.nodes.hard_break?.(state, node, ...place);
  },
  code_block(state, node, ...place) {
    if (node.attrs.params !== GAME) return defaultMarkdownSerializer.nodes.code_block?.(state, node, ...place);
    state.text(node.textContent, false);
    state.closeBlock(node);
  },
};

const serializer = new MarkdownSerializer(nodeWriters, {
  ...defaultMarkdownSerializer.marks,
  // Never the short form in angle brackets, which the move list would show.
  link: {
    open: '[',
    close: (_, { attrs: { href, title } }) =>
      `](${href.replace(/[()]/g, '\\$&')}${title ? ` "${title.replace(/["\\]/g, '\\$&')}"` : ''})`,
    mixable: true,
  },
});

/** The document of a comment. */
export function readComment(markdown: string): Node {
  return parser.parse(markdown);
}

/** The comment of a document. Commands, diagrams, figurines, move numbers and lines of moves stand as players write them. */
export function writeComment(doc: Node): string {
  return serializer
    .serialize(doc)
    .replace(/\\([#[\]~]|\\(?=[KQRBNP]))|\\./g, (pair, sign?: string) => sign ?? pair)
    .replace(/\[moves.*?\[\/moves\]/gs, (moves) => moves.replace(/\\([*_])/g, '$1'))
    .replace(/^(\d+)\\(\..*)/gm, (line, number, rest) => (isChessProse(number + rest) ? number + rest : line));
}

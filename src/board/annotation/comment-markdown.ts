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

/** The parse rule for a pasted link or picture. It accepts only web addresses; of other links, only the text stays. */
function pasted(tag: string, address: string, ...texts: string[]) {
  const getAttrs = (element: HTMLElement) => {
    const safe = webAddress(element.getAttribute(address) ?? '');
    const others = Object.fromEntries(texts.map((name) => [name, element.getAttribute(name)]));
    return safe ? { ...others, [address]: safe } : false;
  };
  return [{ tag, getAttrs }];
}

/** Comments can hold all that Markdown has. A `soft` break is a plain end of a line, as between a table's rows. */
export const commentSchema = new Schema({
  nodes: nodes
    .update('image', {
      ...nodes.get('image'),
      parseDOM: pasted('img', 'src', 'title', 'alt'),
      toDOM: ({ attrs }) => ['img', { referrerpolicy: 'no-referrer', ...attrs }],
    })
    .update('hard_break', { ...nodes.get('hard_break'), attrs: { soft: { default: false } } })
    // Allows line breaks, which an underlined heading may have. The parser drops blocks whose content doesn't fit.
    .update('heading', { ...nodes.get('heading'), content: 'inline*' }),
  marks: marks.update('link', { ...marks.get('link'), parseDOM: pasted('a', 'href', 'title') }),
});

// Reads Markdown as the move list does. Entities and link definitions stay text, as they couldn't be written back.
const tokenizer = new MarkdownIt('commonmark', { html: false }).disable(['entity', 'reference']);
tokenizer.validateLink = isSafeLink;
keepChessProse(tokenizer);
readPgnBlocks(tokenizer);

/** Marks a code block that holds a game. In a paragraph, a game would lose its line breaks and straight quotes. */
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
  // Never writes the short form in angle brackets: the move list would show the brackets.
  link: {
    open: '[',
    close: (_, { attrs: { href, title } }) =>
      `](${href.replace(/[()]/g, '\\$&')}${title ? ` "${title.replace(/["\\]/g, '\\$&')}"` : ''})`,
    mixable: true,
  },
});

export function readComment(markdown: string): Node {
  return parser.parse(markdown);
}

/**
 * Writes a document as Markdown, without escapes in commands, diagrams, figurines, move numbers and moves. Dashes at
 * the beginning are escaped only before a blank, or if their line has nothing else: not in "-+ wins". A backslash
 * would become part of a web address. So "Pin_(chess)" gets none, and a blank stands before that of a line break.
 */
export function writeComment(doc: Node): string {
  return serializer
    .serialize(doc)
    .replace(/\\([#[\]~]|(?<=\w\\)_(?=\()|-(?!\s|[-\s]*$)|\\(?=[KQRBNP]))|\\./gm, (pair, sign?: string) => sign ?? pair)
    .replace(/(:\/\/\S+)\\$/gm, '$1 \\')
    .replace(/\[moves.*?\[\/moves\]/gs, (moves) => moves.replace(/\\([*_])/g, '$1'))
    .replace(/^(\d+)\\(\..*)/gm, (line, number, rest) => (isChessProse(number + rest) ? number + rest : line));
}

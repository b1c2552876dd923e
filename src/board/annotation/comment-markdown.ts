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
const tokenizer = new MarkdownIt('commonmark', { html: false, linkify: true }).disable(['entity', 'reference']);
tokenizer.validateLink = isSafeLink;
keepChessProse(tokenizer);
readPgnBlocks(tokenizer);
// The move list makes links of web addresses in a text, and reads no Markdown inside them. Here they stay text.
tokenizer.inline.ruler.enable('linkify');
tokenizer.normalizeLinkText = (address) => address;
tokenizer.core.ruler.push('plain-addresses', ({ tokens }) => {
  for (const token of tokens) token.children = token.children?.filter(({ markup }) => markup !== 'linkify') ?? null;
});

/** Marks a code block that holds a game. In a paragraph, a game would lose its line breaks and straight quotes. */
const GAME = '[pgn]';

const parser = new MarkdownParser(commentSchema, tokenizer, {
  ...defaultMarkdownParser.tokens,
  softbreak: { node: 'hard_break', attrs: { soft: true } },
  'pgn-block': { block: 'code_block', attrs: { params: GAME }, noCloseToken: true },
});

/** Underscores that may be escaped, with the letter before them. */
const UNDERSCORES = /([^\W_]?)((?:\\?_)+)/g;
const ADDRESS_START = /(?<![a-z\d+.-])(?=https?:\/\/)/i;
const ADDRESS_AT_END = /https?:\/\/\S+$/i;

const nodeWriters: MarkdownSerializer['nodes'] = {
  ...defaultMarkdownSerializer.nodes,
  // Writes web addresses as they are, because a backslash would become part of them. Without "https://", an address is
  // read like other text. But the underscore of "example.org/Pin_(chess)" begins no emphasis, as it follows a letter.
  text(state, { text = '', marks }, parent, index) {
    const hasLink = marks.some(({ type }) => type.name === 'link');
    const startsBlock = index === 0 && marks.length === 0 && parent.type.name === 'paragraph';
    const written = text.split(ADDRESS_START).map((part, i) => {
      const address = (!hasLink && part.match(/^https?:/i) && tokenizer.linkify.matchAtStart(part)?.text) || '';
      const rest = state.esc(part.slice(address.length), startsBlock && i === 0 && !address);
      return (
        address + rest.replace(UNDERSCORES, (_, letter, signs) => letter + signs.replace(/\\?_/g, letter ? '_' : '\\_'))
      );
    });
    state.text(written.join(''), false);
  },
  hard_break(state, node, parent, index) {
    if (node.attrs.soft) return state.write('\n');
    if (ADDRESS_AT_END.test(parent.maybeChild(index - 1)?.text ?? '')) state.write(' ');
    defaultMarkdownSerializer.nodes.hard_break?.(state, node, parent, index);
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
 * the beginning are escaped only before a blank, or if their line has nothing else: not in "-+ wins".
 */
export function writeComment(doc: Node): string {
  return serializer
    .serialize(doc)
    .replace(/\\([#[\]~]|-(?!\s|[-\s]*$)|\\(?=[KQRBNP]))|\\./gm, (pair, sign?: string) => sign ?? pair)
    .replace(/\[moves.*?\[\/moves\]/gs, (moves) => moves.replace(/\\([*_])/g, '$1'))
    .replace(/^(\d+)\\(\..*)/gm, (line, number, rest) => (isChessProse(number + rest) ? number + rest : line));
}

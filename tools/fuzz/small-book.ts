/*
 * Grows a small random book from a schema, taking its random choices from the given dice. One
 * recursive function makes the nodes: chess blocks come from makeBlock, text blocks get inline
 * leaves, and other nodes get children by a walk through the schema's content rules. Two counters,
 * shared by all the helpers, rise as letters, pictures and move lists are made, which keeps these
 * distinct.
 */
import type { Node, NodeType, Schema } from 'prosemirror-model';
import { isBlock } from '../../src/books/document/block-kinds.ts';
import { makeBlock } from '../../src/books/document/book-schema.ts';
import { type Dice, oneOf } from '../../src/chess/test-games.ts';

/**
 * From this depth on, a node takes the default child type wherever its content rule offers one,
 * which curbs the nesting.
 */
const MAX_DEPTH = 2;
const FILES = 'abcdefgh';

/** A setting that all problems, games and variations of a small book have. */
export const SETTING = { 'data-colouronbottom': 'b' };

/**
 * Makes a book with two random blocks side by side, or on two pages. Each letter, each picture and each list of moves
 * occurs only once.
 */
export function smallBook(schema: Schema, dice: Dice): Node {
  const { nodes } = schema;
  let [letters, objects] = [0, 0];
  // From i to z, then Cyrillic letters. The others are in the moves.
  const letter = () => String.fromCharCode(letters++ < 18 ? 104 + letters : 1053 + letters);
  const word = () => letter() + letter();
  const words = () => (dice(3) ? word() : `${word()} ${word()}`);
  // The count gives two base-8 digits: 10 becomes c3 and b6. Pairs stay distinct for counts 0 to
  // 63, and pictures use up counts too.
  const pgn = () => `1. ${FILES[objects % 8]}3 {...} ${FILES[Math.floor(objects++ / 8)]}6 *`;
  const leaf = ({ name }: NodeType, type = 'inline'): Node => {
    if (name === 'text')
      return schema.text(words(), dice(3) ? [] : [oneOf([schema.mark('strong'), schema.mark('em')], dice)]);
    if (name === 'move_list') return schema.node(name, { 'data-type': type }, schema.text(pgn()));
    return schema.node(name, name === 'image' ? { src: `data:,${objects++}` } : null);
  };
  const inline = ({ name, contentMatch }: NodeType): Node[] => {
    if (name.endsWith('title')) return dice(3) ? [schema.text(words())] : [];
    const types = Array.from({ length: contentMatch.edgeCount }, (_, i) => contentMatch.edge(i).type);
    const isFixed = !contentMatch.validEnd; // a diagram or a picture
    // Content that must not be empty gets a single leaf, of the first type allowed.
    if (isFixed) return types.slice(0, 1).map((type) => leaf(type, 'diagram'));
    return Array.from({ length: dice(4) }, () => leaf(dice(2) ? (nodes.text as NodeType) : oneOf(types, dice)));
  };
  const grow = (type: NodeType, depth = 0): Node => {
    const { name } = type;
    if (isBlock(name)) {
      // The id takes the count before pgn() below raises it, so the next block gets a different
      // one.
      const settings = { ...SETTING, 'data-uuid': `${name} ${objects}` };
      const block = makeBlock(schema, name, settings, dice(3) ? words() : '', pgn());
      return dice(4) ? block : block.copy(block.content.cut(block.child(0).nodeSize)); // without a title
    }
    // Leaves may be strong or em, so marks that this type forbids are taken off here.
    if (type.isTextblock)
      return type.create(
        null,
        inline(type).map((node) => node.mark(type.allowedMarks(node.marks))),
      );
    const children: Node[] = [];
    let match = type.contentMatch;
    // The walk may stop early only where the content rule is already satisfied, so required
    // children are never left out.
    while (match.edgeCount > 0 && !(match.validEnd && dice(3))) {
      const edges = Array.from({ length: match.edgeCount }, (_, i) => match.edge(i));
      const next = edges.find((edge) => depth >= MAX_DEPTH && edge.type === match.defaultType) ?? oneOf(edges, dice);
      children.push(grow(next.type, depth + 1));
      match = next.next;
    }
    return type.create(name === 'ordered_list' ? { order: letters } : null, children);
  };
  const page = (name: string, ...blocks: Node[]) => {
    const title = grow(nodes[name === 'title_page' ? 'book_title' : 'chapter_title'] as NodeType);
    // Unlike type.create above, schema.node throws if the content doesn't fit.
    return schema.node(name, null, [title, ...blocks]);
  };
  const kinds = Object.values(nodes).filter((type) => type.isInGroup('block'));
  const block = () => grow(oneOf(kinds, dice));
  const line = () => grow(nodes.paragraph as NodeType);
  const last = dice(4) ? 'chapter' : 'conclusion';
  const pages = dice(4)
    ? [page('title_page', line()), page('chapter', block(), block()), page(last, line())]
    : [page('title_page', block()), page('chapter', block()), page(last, block())];
  return schema.node('doc', null, schema.node('book', null, pages));
}

/*
 * Checks that pieces of a book keep their structure when they are copied, cut or dragged and then
 * pasted or dropped. A test builds a small book, takes the markup that ProseMirror would put on
 * the clipboard for a selection, moves the cursor and gives that markup to `pasteHTML`; the drag
 * tests and one cut test fire DOM events instead. The outcome is mostly compared as the string
 * form of the document, which shows nodes, marks and text but no attributes. Positions are counted
 * by hand from the empty chapter title, so a change to the helpers that build pages shifts them
 * all. Where a test types "!" after a paste, the mark shows where the cursor was left.
 */
import { history, undo } from 'prosemirror-history';
import type { Node } from 'prosemirror-model';
import { AllSelection, EditorState, NodeSelection, type Selection, TextSelection } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { expect, test } from 'vitest';
import { pasteEvent } from '../../../foundation/page/test-browsers.ts';
import {
  type BookNodeName,
  bookSchema,
  makeBareNode,
  makeBlock,
  makeNode,
  makeText,
} from '../../document/book-schema.ts';
import { RangeSelection } from '../blocks/range-selection.ts';
import { deleteSelected, keepWhole } from '../blocks/whole-blocks.ts';
import { pasteAsCopied } from './paste-as-copied.ts';
import { PasteParser } from './paste-parser.ts';

const picture = (src: string) => makeNode(bookSchema, 'image', { src });
const paragraph = (...content: Node[]) => makeBareNode(bookSchema, 'paragraph', ...content);

/**
 * The empty title comes first on each page made here, and START relies on its size of two. A test
 * that needs words in a title builds its chapter by hand and looks positions up with `find`.
 */
const page = (type: 'chapter' | 'conclusion', ...blocks: Node[]) =>
  makeBareNode(bookSchema, type, makeBareNode(bookSchema, 'chapter_title'), ...blocks);
const open = (...blocks: Node[]) => openBook(page('chapter', ...blocks));

/**
 * The view is mounted nowhere, so it has no layout to turn mouse coordinates into positions. That
 * is why the drop tests replace `posAtCoords`.
 */
function openBook(...pages: Node[]): EditorView {
  const doc = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', ...pages));
  const view = new EditorView(null, {
    state: EditorState.create({ doc, plugins: [pasteAsCopied(), history()] }),
    clipboardParser: new PasteParser(bookSchema),
    // Each transaction passes through `keepWhole` before it is applied, including those that a
    // paste or an undo dispatches. It can hand back a different transaction, or nothing, in which
    // case the state stays as it was. Results in these tests therefore come from the plugin, the
    // parser and this filter together.
    dispatchTransaction(transaction) {
      const change = keepWhole(view, transaction);
      if (change) view.updateState(view.state.apply(change));
    },
  });
  return view;
}

/** The markup that the clipboard gets for a selected node or text. */
function copy(view: EditorView, from: number, to?: number): string {
  // The selection is made only for this call and is not set on the view. Without `to`, `from` has
  // to be the position right before a node; with it, both ends should lie inside text blocks.
  const { doc } = view.state;
  const selection = to === undefined ? NodeSelection.create(doc, from) : TextSelection.create(doc, from, to);
  return view.serializeForClipboard(selection.content()).dom.innerHTML;
}

/**
 * Gives the position of the first letter of the first match in document order, so short search
 * words must be picked with care: "wo" finds the end of "two". A text node has no opening token,
 * hence its own position plus the index is enough. Without a match the result is 0, which can't be
 * the place of any text, as the doc and its blocks open before it.
 */
function find(doc: Node, text: string): number {
  let found = 0;
  doc.descendants((node, at) => {
    if (node.text?.includes(text)) found ||= at + node.text.indexOf(text);
  });
  return found;
}

/** Where the blocks below the empty title of the chapter begin. */
const START = 4;
/** Where a game behind a paragraph of four letters begins. */
const GAME = START + 6;

test('a picture from elsewhere is pasted in place of the one copied before, and text can lose its formatting', () => {
  const [page, other] = [open(paragraph(picture('/a.png'))), open(paragraph(picture('/b.png')))];
  copy(page, START + 1);
  // The first view has just serialized its own picture, so this fails if a paste takes what that
  // view copied last instead of the markup it is given.
  page.pasteHTML(copy(other, START + 1));
  expect(JSON.stringify(page.state.doc)).toContain('/b.png');

  const text = open(paragraph(makeText(bookSchema, 'Bold', 'strong')));
  copy(text, START + 1, START + 5);
  text.dispatch(text.state.tr.setSelection(TextSelection.create(text.state.doc, START - 1)));
  // The plain text equals the words copied just before, yet it must arrive in the title without
  // `strong`. The bold paragraph has to stay as it is.
  text.pasteText('Bold');
  expect(text.state.doc.toString()).toContain('chapter_title("Bold"), paragraph(strong("Bold"))');
});

test('a picture from another book comes without the line breaks that Windows adds around it', () => {
  const markup = copy(open(paragraph(picture('/a.png'))), START + 1);
  const view = open(paragraph(makeText(bookSchema, 'Text')));
  view.dispatch(view.state.tr.setSelection(TextSelection.create(view.state.doc, START + 3)));
  // The breaks sit outside the two fragment comments. If they were read as content, spaces or
  // extra blocks would appear beside the image, and the paragraph would no longer be exactly "Te",
  // image, "xt".
  view.pasteHTML(`<html>\r\n<body>\r\n<!--StartFragment-->${markup}<!--EndFragment-->\r\n</body>\r\n</html>`);
  expect(view.state.doc.toString()).toContain('paragraph("Te", image, "xt")');
});

test('a problem that is pasted into another book keeps its settings, but gets an id of its own', () => {
  const settings = { 'has-premove': true, 'data-truncateply': 3, 'data-uuid': 'a' };
  const problem = makeBlock(bookSchema, 'chess_problem', settings, 'Mate', '1. e4 *');
  const [book, other] = [open(problem, paragraph()), open(paragraph())];
  const markup = copy(book, START);
  // The order matters: `book` takes over the document of `other` while that is still one empty
  // paragraph. The other way round, it would start with the problem that was already pasted there.
  for (const view of [book, other]) {
    // The new state no longer holds the problem that was copied, so the view it came from has to
    // paste it as a foreign one, too.
    if (view === book) view.updateState(EditorState.create({ doc: other.state.doc, plugins: view.state.plugins }));
    view.dispatch(view.state.tr.setSelection(TextSelection.atEnd(view.state.doc)));
    view.pasteHTML(markup);
    const pasted = view.state.doc.nodeAt(START);
    expect(pasted?.textContent).toBe(problem.textContent);
    // All settings survive except the id "a", which is cleared to null even though no other
    // problem in the document uses it.
    expect(pasted?.attrs).toEqual({ ...problem.attrs, 'data-uuid': null });
  }
});

test('a game that is selected from its title to the end of the chapter can be cut and pasted back', () => {
  const game = makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *');
  const view = openBook(page('chapter', game, paragraph(makeText(bookSchema, 'Text'))), page('chapter', paragraph()));
  const { doc } = view.state;
  // START + 2 is the first letter of the game title. START + `nodeSize` is right before the
  // paragraph, and 5 more lead over its opening token and the four letters of "Text", to the end
  // of the chapter's content.
  const selection = TextSelection.create(doc, START + 2, START + game.nodeSize + 5);
  view.dispatch(view.state.tr.setSelection(selection));
  const markup = view.serializeForClipboard(selection.content()).dom.innerHTML;
  view.dispatch(deleteSelected(view.state.tr));
  expect(view.state.doc.textContent).toBe('');
  view.pasteHTML(markup);
  expect(view.state.doc.toString()).toBe(doc.toString());
});

test('other programs get a copied game as PGN, without its title', () => {
  // The title and the White tag carry the same name, so the tests on the text can tell whether the
  // title came along: it would stand as a bare name before the bracket.
  const game = (name: string) => makeBlock(bookSchema, 'chess_game', null, name, `[White "${name}"]\n\n1. e4 *`);
  const lines = paragraph(
    makeText(bookSchema, 'One'),
    makeBareNode(bookSchema, 'hard_break'),
    makeText(bookSchema, 'Two'),
  );
  const view = open(game('Anna'), game('Bert'), lines);
  const textOf = (to: number) => {
    const selection = TextSelection.create(view.state.doc, START + 2, to);
    view.dispatch(view.state.tr.setSelection(selection));
    return view.serializeForClipboard(selection.content()).text;
  };
  // Both names have four letters, so the two games are equally long. Behind them, 1 leads into the
  // paragraph before "One", which means that the selection touches the paragraph but holds none of
  // its words.
  const end = START + 2 * game('Anna').nodeSize + 1;
  expect(textOf(end)).toBe('[White "Anna"]\n\n1. e4 *\n\n[White "Bert"]\n\n1. e4 *');
  // Seven more cover "One", the line break and "Two". With real words in the selection the text is
  // no longer pure PGN: it begins with the title "Anna", and the break becomes a newline. The `s`
  // flag lets the dot run across lines.
  expect(textOf(end + 7)).toMatch(/^Anna\n\n.*One\nTwo$/s);
});

test('of a game whose moves are not copied, only the words of its title are pasted', () => {
  const view = open(
    paragraph(makeText(bookSchema, 'Text')),
    makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *'),
  );
  // Runs from behind "Te" in the paragraph to behind "Na" in the title, as START + 10 is GAME + 4.
  // The moves are left out, so "Na" must arrive as a paragraph and not as a game without moves.
  const markup = copy(view, START + 3, START + 10);
  view.dispatch(view.state.tr.setSelection(TextSelection.create(view.state.doc, START + 5)));
  view.pasteHTML(markup);
  expect(view.state.doc.toString()).toContain('paragraph("Textxt"), paragraph("Na"), chess_game(game_title("Name")');
});

test('a whole book that is cut comes back unchanged, also if it ends with a game', () => {
  const view = open(
    paragraph(makeText(bookSchema, 'Text')),
    makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *'),
  );
  const { doc, tr } = view.state;
  const all = new AllSelection(doc);
  const markup = view.serializeForClipboard(all.content()).dom.innerHTML;
  // `tr` was taken from the state before the cut and fits only that state, so it has to be used
  // before anything else is dispatched.
  view.dispatch(deleteSelected(tr.setSelection(all)));
  expect(view.state.doc.textContent).toBe('');
  view.pasteHTML(markup);
  // The JSON form also compares attributes and marks, which makes this stricter than the string
  // form used elsewhere.
  expect(view.state.doc.toJSON()).toEqual(doc.toJSON());
});

test('text from two pages can be pasted where the book has no room for another conclusion', () => {
  const words = (text: string) => paragraph(makeText(bookSchema, text));
  const view = openBook(page('chapter', words('One')), page('conclusion', words('Two')));
  // The chapter ends at START + 6, and the conclusion, its empty title and the next paragraph
  // bring the first letter of "Two" to START + 10. The selection therefore ends behind the "T".
  const markup = copy(view, START + 1, START + 11);
  view.dispatch(view.state.tr.setSelection(TextSelection.create(view.state.doc, START + 1)));
  view.pasteHTML(markup);
  // There is still one conclusion, and the copied text has joined the chapter. The empty paragraph
  // in the middle stands where the empty title of the conclusion was copied, and the "T" merges
  // with the "One" that was behind the cursor.
  expect(view.state.doc.toString()).toContain('paragraph("One"), paragraph, paragraph("TOne")), conclusion(');
});

test.each<[where: string, wrap: (line: Node, game: Node) => Node[], result: string]>([
  ['on its last page', (line, game) => [line, game], 'paragraph("Onewo"), chess_game(game_title("Name")'],
  [
    'in a list',
    (line, game) => {
      const inner = makeBareNode(bookSchema, 'bullet_list', makeBareNode(bookSchema, 'list_item', line));
      // The line is two lists deep, while the game lies in the outer item behind the inner list,
      // so the two ends of the selection have different depths.
      return [makeBareNode(bookSchema, 'bullet_list', makeBareNode(bookSchema, 'list_item', paragraph(), inner, game))];
    },
    'chess_game(game_title("Name"), move_list_block(move_list("1. e4 *")))), conclusion(',
  ],
])('text can be pasted together with a game that ends the book, %s', (_where, wrap, result) => {
  const words = (text: string) => paragraph(makeText(bookSchema, text));
  const game = makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *');
  const view = openBook(page('chapter', words('One')), page('conclusion', ...wrap(words('Two'), game)));
  const { doc, tr } = view.state;
  let start = 0;
  doc.descendants(({ text }, at) => {
    if (text === 'Two') start = at + 1;
  });
  // Starts behind the "T" of "Two". The end of the document's content less 2 steps back out of the
  // book and the last page, to the end of that page's content. That is a place between blocks and
  // not in a text, so a `TextSelection` would not fit.
  const selection = new RangeSelection(doc.resolve(start), doc.resolve(doc.content.size - 2));
  view.dispatch(tr.setSelection(selection));
  const markup = view.serializeForClipboard(selection.content()).dom.innerHTML;
  view.dispatch(view.state.tr.setSelection(TextSelection.create(doc, START + 4)));
  view.pasteHTML(markup);
  expect(view.state.doc.toString()).toContain(result);
});

test.each<[where: string, behind: Node[]]>([
  ['at the end of a chapter', []],
  ['before a list', [makeBareNode(bookSchema, 'bullet_list', makeBareNode(bookSchema, 'list_item', paragraph()))]],
])('copied games that are pasted one after the other %s stay there, and text that is typed then', (_where, behind) => {
  const view = openBook(
    page('chapter', makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *'), paragraph(), ...behind),
    page('chapter', paragraph()),
  );
  const { doc } = view.state;
  const markup = copy(view, START);
  view.dispatch(view.state.tr.setSelection(TextSelection.create(doc, START + (doc.nodeAt(START)?.nodeSize ?? 0) + 1)));
  for (const id of ['a', 'b']) {
    view.pasteHTML(markup);
    // This change between the pastes must not make the editor forget where the next copy belongs.
    // It touches the game at START, above the cursor.
    view.dispatch(view.state.tr.setNodeAttribute(START, 'data-uuid', id)); // the editor gives ids to copies
  }
  // If a paste left a game selected, typing would replace it and one `chess_game` would be missing
  // below. If the cursor had slipped into the next chapter, the next copy would turn up there.
  view.dispatch(view.state.tr.insertText('!'));
  const kinds = view.state.doc.firstChild?.children.map(({ children }) => children.map(({ type }) => type.name));
  expect(kinds).toEqual([
    ['chapter_title', 'chess_game', 'chess_game', 'chess_game', 'paragraph', ...behind.map(({ type }) => type.name)],
    ['chapter_title', 'paragraph'],
  ]);
});

test.each<[what: string, dragged: (view: EditorView) => Selection, place: number, result: string]>([
  [
    'a game that is not selected',
    ({ state }) => NodeSelection.create(state.doc, GAME),
    START,
    'chess_game(game_title("Name"), move_list_block(move_list("1. e4 *"))), paragraph("Text"), paragraph("End")',
  ],
  [
    'text that ends before the moves of a game',
    ({ state }) => TextSelection.create(state.doc, START + 3, GAME + 6),
    GAME + 22,
    'paragraph("Te"), chess_game(game_title, move_list_block(move_list("1. e4 *"))), paragraph("Enxt"), paragraph("Named")',
  ],
  [
    'the beginning of an item',
    ({ state }) => TextSelection.create(state.doc, GAME + 27, GAME + 29),
    START + 3,
    'paragraph("TeItxt"), chess_game(game_title("Name"), move_list_block(move_list("1. e4 *")))',
  ],
  [
    'the text of an item',
    ({ state }) => TextSelection.create(state.doc, GAME + 27, GAME + 31),
    GAME + 39,
    'bullet_list(list_item(paragraph), list_item(paragraph("Next")), list_item(paragraph("Item")))',
  ],
])('%s can be dragged elsewhere, and the game stays whole', (_what, dragged, place, result) => {
  const words = (text: string) => paragraph(makeText(bookSchema, text));
  const items = ['Item', 'Next'].map((text) => makeBareNode(bookSchema, 'list_item', words(text)));
  const list = makeBareNode(bookSchema, 'bullet_list', ...items);
  const view = open(words('Text'), makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *'), words('End'), list);
  const selection = dragged(view);
  const isNode = selection instanceof NodeSelection;
  // A node is dragged without being selected, so that the drop has to find it through
  // `dragging.node`. For text the selection itself tells what to remove.
  if (!isNode) view.dispatch(view.state.tr.setSelection(selection));
  const { slice } = view.serializeForClipboard(selection.content());
  view.dragging = { slice, move: true, ...(isNode && { node: selection }) };
  // The event carries no useful coordinates, so the place of the drop is fixed here.
  view.posAtCoords = () => ({ pos: place, inside: -1, affinity: 1 });
  view.dom.dispatchEvent(new DragEvent('drop', { dataTransfer: new DataTransfer(), cancelable: true }));
  expect(view.state.doc.toString()).toContain(result);
  view.destroy();
});

test('what another author writes into a text while it is being dragged goes along with it', () => {
  const view = open(paragraph(makeText(bookSchema, 'Text')), paragraph(makeText(bookSchema, 'End')));
  view.dispatch(view.state.tr.setSelection(TextSelection.create(view.state.doc, START + 1, START + 5)));
  const { slice } = view.serializeForClipboard(view.state.selection.content());
  view.dragging = { slice, move: true };
  // `slice` was made before this change and still holds "Text". Dropping it as it is would lose
  // the "!", so the result "EndTe!xt" shows that the current text is moved.
  view.dispatch(view.state.tr.insertText('!', START + 3));
  // The "!" made the first paragraph one longer, 7 in all. "End" therefore starts at START + 8,
  // and START + 11 is right behind it.
  view.posAtCoords = () => ({ pos: START + 11, inside: -1, affinity: 1 });
  view.dom.dispatchEvent(new DragEvent('drop', { dataTransfer: new DataTransfer(), cancelable: true }));
  expect(view.state.doc.textContent).toBe('EndTe!xt');
  view.destroy();
});

test('problems that are pasted or dropped into a group go there one after the other', () => {
  const problem = (name: string) => makeBlock(bookSchema, 'chess_problem', null, name, '1. e4 *');
  const view = open(makeBareNode(bookSchema, 'chess_problem_group', problem('A'), problem('B')), problem('C'));
  const { doc } = view.state;
  const { nodeSize } = problem('A');
  // The one-letter names make all problems equally long. Two problems and the two tokens of the
  // group lead to "C", which stands behind the group.
  const markup = copy(view, START + 2 + 2 * nodeSize);
  view.dispatch(view.state.tr.setSelection(TextSelection.create(doc, START + 4))); // behind "A"
  view.pasteHTML(markup);
  view.dispatch(view.state.tr.setNodeAttribute(START + 1, 'data-uuid', 'new')); // the editor gives ids to copies
  view.pasteHTML(markup);
  const node = NodeSelection.create(view.state.doc, START + 1);
  view.dragging = { slice: node.content(), move: true, ...{ node } };
  // After two pastes behind "A" the group holds A, C, C, B. Dropping the first one after three
  // problems, in front of "B", gives C, C, A, B. Had a copy gone elsewhere in the group, the order
  // would differ.
  view.posAtCoords = () => ({ pos: START + 1 + 3 * nodeSize, inside: -1, affinity: 1 });
  view.dom.dispatchEvent(new DragEvent('drop', { dataTransfer: new DataTransfer(), cancelable: true }));
  const group = view.state.doc.nodeAt(START);
  expect(group?.children.map(({ firstChild }) => firstChild?.textContent)).toEqual(['C', 'C', 'A', 'B']);
  view.destroy();
});

test('a selected item of a list that is pasted into an empty line keeps its kind of list', () => {
  const item = makeBareNode(bookSchema, 'list_item', paragraph(makeText(bookSchema, 'one')));
  const view = open(makeBareNode(bookSchema, 'bullet_list', item), paragraph());
  view.dispatch(view.state.tr.setSelection(NodeSelection.create(view.state.doc, START + 1)));
  // The content of this selection is the bare item, without the list around it. The kind of list
  // has to reach the markup in some other way than through that content.
  const markup = copy(view, START + 1);
  view.dispatch(view.state.tr.setSelection(TextSelection.atEnd(view.state.doc)));
  view.pasteHTML(markup);
  // The two lists must follow each other directly and then close the chapter, so the empty line
  // has been used up and not left before or behind the pasted list.
  expect(view.state.doc.toString()).toMatch(/(bullet_list\(list_item\(paragraph\("one"\)\)\)(, )?){2}\)/);
  view.destroy();
});

test.each<[what: string, first: string, last: string]>([
  ['a list above another one', 'one', 'two'],
  ['the end of a list and the title of a game', 'wo', 'Name'],
  ['text from a title to the middle of a quote in the next chapter', 'ins', 'Quo'],
  ['text from code to the middle of a paragraph', 'ode', 'Te'],
])('%s, cut and pasted back, is as before, and an undo takes back only the one or the other', (_what, first, last) => {
  const words = (text: string) => paragraph(makeText(bookSchema, text));
  const item = (text: string) => makeBareNode(bookSchema, 'list_item', words(text));
  const lists = [
    makeBareNode(bookSchema, 'bullet_list', item('one'), item('two')),
    makeBareNode(bookSchema, 'ordered_list', item('first'), item('second')),
  ];
  const game = makeBlock(bookSchema, 'chess_game', { 'data-uuid': 'a' }, 'Name', '1. e4 *');
  const title = makeBareNode(bookSchema, 'chapter_title', makeText(bookSchema, 'Pins'));
  const code = makeBareNode(bookSchema, 'code_block', makeText(bookSchema, 'Code'));
  const quote = makeBareNode(bookSchema, 'blockquote', words('Quote'), words('End'));
  const view = openBook(
    page('chapter', ...lists, game),
    makeBareNode(bookSchema, 'chapter', title, code, words('Text')),
    page('chapter', quote),
  );
  const { doc } = view.state;
  view.dispatch(view.state.tr.setSelection(TextSelection.create(doc, find(doc, first), find(doc, last) + last.length)));
  // The same object serves the cut and the paste, so the paste reads exactly what the cut has
  // stored in it.
  const data = new DataTransfer();
  view.dom.dispatchEvent(pasteEvent(data, 'cut'));
  const left = view.state.doc.toString();
  expect(left).not.toBe(doc.toString());
  const other = view.state.tr.insertText('!', view.state.doc.content.size - 4); // another author writes "End"
  // Kept out of the history, so an undo must leave this "!" alone. That is why it is stripped
  // before each comparison, while the cut and the paste remain two separate steps of undo.
  view.dispatch(other.setMeta('addToHistory', false));
  view.dom.dispatchEvent(pasteEvent(data));
  expect(view.state.doc.toString().replace('!', '')).toBe(doc.toString());
  // The first undo must lead to the state right after the cut and the second to the start.
  // ProseMirror's history joins neighbouring changes that follow each other quickly, which would
  // make a single undo take back both.
  undo(view.state, view.dispatch);
  expect(view.state.doc.toString().replace('!', '')).toBe(left);
  undo(view.state, view.dispatch);
  expect(view.state.doc.toString().replace('!', '')).toBe(doc.toString());
  view.destroy();
});

test.each<[copied: [first: string, last: string], isInQuote: boolean, result: string]>([
  [['wo', 'two'], false, 'paragraph("wo")'],
  [['one', 'two'], true, 'blockquote(bullet_list(list_item(paragraph("one")), list_item(paragraph("two"))))'],
  [['Quote', 'End'], true, 'blockquote(paragraph("Quote"), paragraph("End"))'],
])(
  'in an empty line, lists stay whole, words of an item are only text, and a quote is not quoted again: %s',
  (copied, isInQuote, result) => {
    const words = (text: string) => paragraph(makeText(bookSchema, text));
    const item = (text: string) => makeBareNode(bookSchema, 'list_item', words(text));
    const quote = (...lines: Node[]) => makeBareNode(bookSchema, 'blockquote', ...lines);
    const view = open(
      makeBareNode(bookSchema, 'bullet_list', item('one'), item('two')),
      quote(words('Quote'), words('End')),
      isInQuote ? quote(paragraph()) : paragraph(),
    );
    const { doc } = view.state;
    // "wo" is found inside "two", so the first case copies a part of one item and expects a plain
    // paragraph. From "one" to "two" both items are complete, and the list comes along.
    const [first, last] = copied;
    view.dispatch(
      view.state.tr.setSelection(TextSelection.create(doc, find(doc, first), find(doc, last) + last.length)),
    );
    const markup = view.serializeForClipboard(view.state.selection.content()).dom.innerHTML;
    view.dispatch(view.state.tr.setSelection(TextSelection.atEnd(doc)));
    view.pasteHTML(markup);
    // Looks at the last block of the last page, which is where the empty line was. In the quote
    // cases this is the whole quote, so a second `blockquote` inside it would show up in the
    // string.
    expect(view.state.doc.firstChild?.lastChild?.lastChild?.toString()).toBe(result);
    view.destroy();
  },
);

test.each<[copied: [first: string, last: string], result: string]>([
  [['One', 'Two'], 'paragraph("LeftOne", hard_break, "Two!right")'],
  [['Before', 'One'], 'paragraph("LeftBefore"), code_block("One"), paragraph("!right")'],
])('text beside pasted code is no code, and lines stay lines: %s', ([first, last], result) => {
  const words = (text: string) => paragraph(makeText(bookSchema, text));
  const code = makeBareNode(bookSchema, 'code_block', makeText(bookSchema, 'One\nTwo'));
  const view = open(words('Leftright'), words('Before'), code);
  const { doc } = view.state;
  const copied = TextSelection.create(doc, find(doc, first), find(doc, last) + last.length);
  view.dispatch(view.state.tr.setSelection(copied));
  const markup = copy(view, copied.from, copied.to);
  // START + 5 is between "Left" and "right". The newline of the code must become a `hard_break`
  // inside the paragraph. If a paragraph was copied along, the code stays a block, and "right"
  // goes on below it as a paragraph.
  view.dispatch(view.state.tr.setSelection(TextSelection.create(doc, START + 5)));
  view.pasteHTML(markup);
  view.dispatch(view.state.tr.insertText('!'));
  expect(view.state.doc.toString()).toContain(result);
});

/**
 * These are the string forms of the list and the group built in the test below. They have to be
 * changed together with the words there.
 */
const INNER = 'bullet_list(list_item(paragraph("deep")), list_item(paragraph("down")))';
const LIST = `bullet_list(list_item(paragraph("one")), list_item(paragraph("two"), ${INNER}))`;
const GROUP = 'chess_problem_group(chess_problem(problem_title("Mate"), move_list_block(move_list("1. e4 *"))))';

test.each<[copied: [from: string, to: string], place: string, result: string]>([
  [['one', 'down'], 'Left', `paragraph("Left"), ${LIST}, paragraph("!right")`],
  [['deep', 'down'], 'Left', `paragraph("Left"), ${INNER}, paragraph("!right")`],
  [['one', 'two'], 'one', 'list_item(paragraph("one")), list_item(paragraph("one")), list_item(paragraph("two!"))'],
  [['ne', 'tw'], 'o', 'list_item(paragraph("one")), list_item(paragraph("tw!ne"))'],
  [['one', 'one'], 'Left', 'paragraph("Leftone!right")'],
  [['Why', 'Because'], 'Leftright', 'paragraph("Leftright"), heading("Why"), paragraph("Because!")'],
  [['Because', 'Leftright'], 'Mate', `${GROUP}, paragraph("Because"), paragraph("Leftright!")`],
  [
    ['Pins', 'Because'],
    'Leftright',
    `paragraph("Leftright")), chapter(chapter_title("Pins"), ${LIST}, heading("Why"), paragraph("Because!"), ${GROUP})`,
  ],
])('the text from "%s" stays what it is, behind "%s"', ([first, last], place, result) => {
  const words = (type: BookNodeName, text: string) => makeBareNode(bookSchema, type, makeText(bookSchema, text));
  // `more` goes behind the item's own line, which is how the list with "deep" and "down" gets into
  // the item "two".
  const item = (text: string, ...more: Node[]) =>
    makeBareNode(bookSchema, 'list_item', words('paragraph', text), ...more);
  const list = (...items: Node[]) => makeBareNode(bookSchema, 'bullet_list', ...items);
  const problem = makeBlock(bookSchema, 'chess_problem', null, 'Mate', '1. e4 *');
  const view = openBook(
    makeBareNode(
      bookSchema,
      'chapter',
      words('chapter_title', 'Pins'),
      list(item('one'), item('two', list(item('deep'), item('down')))),
      words('heading', 'Why'),
      words('paragraph', 'Because'),
      words('paragraph', 'Leftright'),
      makeBareNode(bookSchema, 'chess_problem_group', problem),
    ),
  );
  // Without `to` the selection is a cursor, because `TextSelection.create` takes the first
  // position for both ends.
  const select = (from: number, to?: number) =>
    view.dispatch(view.state.tr.setSelection(TextSelection.create(view.state.doc, from, to)));
  select(find(view.state.doc, first), find(view.state.doc, last) + last.length);
  const markup = view.serializeForClipboard(view.state.selection.content()).dom.innerHTML;
  // Places the cursor behind the first match of `place`. For "o" that is inside "one", so pasting
  // "ne" to "tw" completes the first item, and the old "ne" moves behind "tw" in the next.
  select(find(view.state.doc, place) + place.length);
  view.pasteHTML(markup);
  view.dispatch(view.state.tr.insertText('!'));
  // In the last case the title "Pins" begins a new chapter at the cursor, and the group that stood
  // behind the cursor moves to the end of that chapter. With the cursor in "Mate", the text goes
  // behind the group, which stays whole.
  expect(view.state.doc.toString()).toContain(result);
});

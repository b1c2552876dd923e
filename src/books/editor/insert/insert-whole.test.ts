/*
 * Pastes copied ranges and whole nodes at a cursor in a small book, and compares a part of the
 * resulting document, written as a string. Games, problems and chapters have to stay complete
 * wherever the content lands. An empty clipboard is checked apart, with a selection.
 */
import { Fragment, type Node, Slice } from 'prosemirror-model';
import { EditorState, TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { type BookNodeName, bookSchema, makeBareNode, makeBlock, makeText } from '../../document/book-schema.ts';
import { insertWhole } from './insert-whole.ts';

const line = (type: BookNodeName, text: string) => makeBareNode(bookSchema, type, makeText(bookSchema, text));
const problem = makeBlock(bookSchema, 'chess_problem', null, 'Mate', '1. e4 *');
const cover = makeBareNode(bookSchema, 'title_page', line('book_title', 'Tactics'), line('paragraph', 'by us'));
const chapter = (title: string, ...blocks: Node[]) =>
  makeBareNode(bookSchema, 'chapter', line('chapter_title', title), ...blocks);

/**
 * Leaves the chapter and its group open. The expected results close them with "))" behind the last
 * problem.
 */
const PINS = 'chapter(chapter_title("Pins"), chess_problem_group(';
const PROBLEM = 'chess_problem(problem_title("Mate"), move_list_block(move_list("1. e4 *")))';
const FORKS = 'chapter(chapter_title("Forks"), paragraph("Text"))';

const diagram = makeBareNode(bookSchema, 'move_list_block', makeBareNode(bookSchema, 'move_list'));

// In the second case, "us" is pasted behind "by " and completes that line, while the title "Pins"
// becomes a paragraph of the title page. In the third, the four closing brackets behind "Forks"
// end paragraph, chapter, book and document, so nothing may follow the pasted title.
test.each<[what: string, copied: [from: string, to: string] | Node[], place: string, result: string]>([
  [
    'a title and text, beside a problem in a group',
    ['Forks', 'Text'],
    'Mate',
    `${PINS}${PROBLEM})), ${FORKS}, ${FORKS}`,
  ],
  ['text from two pages, on the title page', ['us', 'Forks'], 'by ', 'paragraph("by us"), paragraph("Pins"), '],
  [
    'all text up to a title, at the end of the last chapter',
    ['Tactics', 'Forks'],
    'Text',
    `${PROBLEM}), paragraph("Forks"))))`,
  ],
  [
    'a whole chapter, on the title page',
    [chapter('Forks', line('paragraph', 'Text'))],
    'by ',
    `paragraph("by us")), ${FORKS}, ${PINS}${PROBLEM}))`,
  ],
  [
    'a diagram and text, beside a problem in a group',
    [diagram, line('paragraph', 'Text')],
    'Mate',
    `${PROBLEM}), move_list_block(move_list), paragraph("Text")), ${FORKS}`,
  ],
])('%s, is inserted without taking anything apart', (_what, copied, place, result) => {
  const group = makeBareNode(bookSchema, 'chess_problem_group', problem);
  const book = makeBareNode(
    bookSchema,
    'book',
    cover,
    chapter('Pins', group),
    chapter('Forks', line('paragraph', 'Text')),
  );
  const doc = makeBareNode(bookSchema, 'doc', book);
  const find = (text: string) => {
    let found = 0;
    // The first match counts. For "us", the text "by us" starts at 12 and the match at index 3,
    // which gives 15.
    doc.descendants((node, at) => {
      if (node.text?.includes(text)) found ||= at + node.text.indexOf(text);
    });
    return found;
  };
  const [first, last] = copied;
  // Two strings are the first and last words of a range, cut with the nodes around it, as the
  // library does when a selection is copied. Nodes become a slice that is closed on both sides.
  const content =
    typeof first === 'string' && typeof last === 'string'
      ? doc.slice(find(first), find(last) + last.length, true)
      : new Slice(Fragment.from(copied as Node[]), 0, 0);
  const selection = TextSelection.create(doc, find(place) + place.length);
  const after = insertWhole(EditorState.create({ doc, selection }).tr, content).doc;
  // Throws if the document breaks the schema, also outside the part that is compared below.
  after.check();
  expect(after.toString()).toContain(result);
});

test('an empty clipboard does not replace what is selected', () => {
  const doc = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', cover, chapter('Pins', problem)));
  // Selects "ac" in "Tactics", which a paste with content would replace.
  const state = EditorState.create({ doc, selection: TextSelection.create(doc, 4, 6) });
  expect(insertWhole(state.tr, Slice.empty).doc.eq(doc)).toBe(true);
});

/*
 * Runs pastes, drops, cuts and uploads on small books in a real editor view and compares the
 * document as a string. Most tests take a view from one helper and call the input handler directly
 * or as a property of the view. Where the handler declines a paste, the paste plugin in the
 * editor's state inserts the content. Answers of the service are scripted through a replaced fetch
 * or a test socket, so the tests decide when and in which order they arrive.
 */
import { EditorState, NodeSelection, TextSelection } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { expect, test, vi } from 'vitest';
import { ScriptedSocket } from '../../../foundation/net/test-socket.ts';
import { pasteEvent } from '../../../foundation/page/test-browsers.ts';
import type { BlockName } from '../../document/block-kinds.ts';
import { type BookNodeName, bookSchema, makeBareNode, makeBlock, makeText } from '../../document/book-schema.ts';
import { ImagePlaceholderPlugin, isSendingImages, startImageUpload } from './image-upload.ts';
import { pasteAsCopied } from './paste-as-copied.ts';
import { PgnInput } from './pgn-input.ts';

const offline = () =>
  new PgnInput(bookSchema, () => {
    // The handler asks for the socket inside a try block, so this error would become a notice
    // instead of failing the test directly. The expected document would then not appear.
    throw new Error('nothing is sent');
  });

/** An editor with one block, of which a node is selected. */
function select(block: BlockName, selected: BookNodeName): EditorView {
  const title = makeBareNode(bookSchema, 'chapter_title', makeText(bookSchema, 'One'));
  const chapter = makeBareNode(bookSchema, 'chapter', title, makeBlock(bookSchema, block, null, 'Name', '1. e4 *'));
  const doc = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', chapter));
  let place = 0;
  doc.descendants((node, at) => {
    if (node.type.name === selected) place = at;
  });
  // A node's place is just before it, so one further is the start of the title's text. Other nodes
  // are selected as a whole.
  const selection = selected.endsWith('title')
    ? TextSelection.create(doc, place + 1)
    : NodeSelection.create(doc, place);
  const state = EditorState.create({ doc, selection, plugins: [ImagePlaceholderPlugin, pasteAsCopied()] });
  return new EditorView(document.createElement('div'), { state });
}

// Only a lone move list whose type is problem or game is refused. A whole game may go because its
// moves go with it, and the moves of a repertoire are of neither type.
test.each<[block: BlockName, selected: BookNodeName, refusal: string | undefined]>([
  ['chess_problem', 'move_list', 'problem'],
  ['chess_game', 'move_list', 'game'],
  ['chess_game', 'chess_game', undefined],
  ['repertoire_moves', 'move_list', undefined],
])('from a %s, a %s is not taken when a %s would be left without moves', (block, selected, refusal) => {
  const view = select(block, selected);
  const input = offline();
  // Without cancelable, preventDefault would have no effect and defaultPrevented would stay false.
  const [cut, drop] = [new Event('cut', { cancelable: true }), new DragEvent('drop', { cancelable: true })];
  expect(input.cut(view, cut)).toBe(refusal !== undefined);
  expect(input.drop(view, drop, view.state.selection.content())).toBe(refusal !== undefined);
  expect([cut.defaultPrevented, drop.defaultPrevented]).toEqual([refusal !== undefined, refusal !== undefined]);
  const notice = refusal && `Can't drag move list out of ${refusal}. Select entire ${refusal}.`;
  if (notice) expect(document.body.textContent).toContain(notice);
  view.destroy();
});

const MOVES = 'move_list_block(move_list("1. e4 *"))';

test.each<[text: string, selected: BookNodeName, result: string]>([
  ['word', 'move_list', `chess_problem(problem_title("Name"), ${MOVES}), paragraph("word")`],
  ['one\n\ntwo', 'problem_title', `chess_problem(problem_title("Name"), ${MOVES}), paragraph("one"), paragraph("two")`],
  ['one\n\ntwo', 'chapter_title', `chapter_title("One"), paragraph("one"), paragraph("two"), chess_problem(`],
  ['My ', 'problem_title', `chess_problem(problem_title("My Name"), ${MOVES})`],
])('"%s" pasted on the %s of a problem leaves it its moves', (text, selected, result) => {
  const view = select('chess_problem', selected);
  const input = offline();
  // Properties of the view are asked before its plugins. For these texts the handler returns
  // false, so the paste plugin does the insertion.
  view.setProps({ handlePaste: (_, event) => input.paste(view, event) });
  view.pasteText(text);
  expect(view.state.doc.toString()).toContain(result);
  view.destroy();
});

test('a word that was copied in the title of a game can be pasted there', () => {
  const view = select('chess_game', 'game_title');
  const { doc, selection } = view.state;
  // With its parents included, the slice holds a partly selected chapter and game around the two
  // letters. The paste plugin reduces such a game to a paragraph with the words of its title, so
  // no second game appears.
  const copied = doc.slice(selection.from, selection.from + 2, true);
  const input = offline();
  view.setProps({ transformPasted: () => copied, handlePaste: (_, event) => input.paste(view, event) });
  view.pasteText('Na');
  expect(view.state.doc.toString()).toContain('chapter_title("One"), chess_game(game_title("NaName"), move_list_block');
  view.destroy();
});

test('a pasted file in which a game is broken becomes text, and its author learns which one it is', () => {
  const view = select('chess_game', 'game_title');
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', '[White "Ada"] 1. e4 * [White "Bob"][Black "Cyd"] 1. e5 *');
  // False lets the editor go on and paste the text. The second game can't be read because 1. e5 is
  // no legal first move for White.
  expect(offline().paste(view, pasteEvent(clipboardData))).toBe(false);
  expect(document.body.textContent).toContain("Game 2 (Bob – Cyd) can't be read.");
  view.destroy();
});

test('each line of a text file becomes a paragraph', async () => {
  const view = select('chess_game', 'chapter_title');
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File(['one\r\n\r\ntwo'], 'notes.txt', { type: 'text/plain' }));
  offline().paste(view, pasteEvent(clipboardData));
  await expect.poll(() => view.state.doc.toString()).toContain('paragraph("one"), paragraph("two"), chess_game(');
  view.destroy();
});

test('a picture takes the place of a selected problem once the service has it, also after a lost connection', async () => {
  // Makes a new response for each call, since the body of a response can be read only once.
  const reply = (data: object) => async () => Response.json(data);
  const fetch = vi.spyOn(window, 'fetch').mockImplementation(reply({ errorResult: 'notAnImage' }));
  const view = select('chess_problem', 'chess_problem');
  const before = view.state.doc;
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File(['...'], 'board.png', { type: 'image/png' }));
  const paste = () => offline().paste(view, pasteEvent(clipboardData));
  paste();
  await expect.poll(() => document.body.textContent).toContain('Save it as JPEG or PNG');
  // It is the same document object, so the refused upload has left no change behind.
  expect(view.state.doc).toBe(before);
  expect(isSendingImages()).toBe(false);
  fetch.mockImplementation(reply({ ok: true, imageUrl: '/book-images/1' }));
  // Applies to the next request only. The picture can therefore arrive only if the upload is tried
  // again.
  fetch.mockRejectedValueOnce(new TypeError('connection lost'));
  paste();
  expect(isSendingImages()).toBe(true);
  const text = () => view.state.doc.toString();
  await expect.poll(text, { timeout: 10_000 }).toMatch(/chapter_title\("One"\), paragraph\(image\)/);
  view.destroy();
});

test('an author goes on writing behind pictures that are still on their way, whichever arrives first', async () => {
  const arrivals: ((picture: string) => void)[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(async () => {
    const imageUrl = await new Promise<string>((arrived) => arrivals.push(arrived));
    return Response.json({ ok: true, imageUrl });
  });
  for (const order of [
    [0, 1],
    [1, 0],
  ]) {
    const view = select('chess_problem', 'chapter_title');
    const write = (text: string) => view.dispatch(view.state.tr.insertText(text));
    // Text starts at position 3, behind the openings of book, chapter and title. Two pictures of
    // size 1, "write " and "One" make 11 more, so 14 is the end of the finished title. Until then
    // the range can reach into the problem's title, which is why the loop only looks for the
    // picture's name.
    const title = () => view.state.doc.textBetween(0, 14, '', ({ attrs }) => attrs.src);
    for (const name of ['X.png', 'Y.png'])
      startImageUpload(view, bookSchema, new File(['...'], name, { type: 'image/png' }));
    write('wri');
    await expect.poll(() => arrivals).toHaveLength(2);
    for (const picture of order) {
      const name = 'XY'.charAt(picture);
      arrivals[picture]?.(name);
      await expect.poll(title).toContain(name);
    }
    write('te ');
    expect(title()).toBe('XYwrite One');
    // The next round waits for two requests again and picks them by index, so the answered ones
    // must go.
    arrivals.length = 0;
    view.destroy();
  }
});

test('games pasted at the end of a chapter stay there in their order, and text goes on below them', async () => {
  const line = (type: BookNodeName, text: string) => makeBareNode(bookSchema, type, makeText(bookSchema, text));
  const chapters = ['One', 'Two'].map((title) =>
    makeBareNode(bookSchema, 'chapter', line('chapter_title', title), line('paragraph', 'Text')),
  );
  const doc = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', ...chapters));
  // The first chapter starts at 1 and has size 13, so it ends at 14. Going back over the ends of
  // the chapter and its paragraph gives 12, right behind "Text".
  const selection = TextSelection.create(doc, (chapters[0]?.nodeSize ?? 0) - 1);
  const view = new EditorView(document.createElement('div'), { state: EditorState.create({ doc, selection }) });
  const server = new ScriptedSocket();
  const input = new PgnInput(bookSchema, () => server.client);
  for (const name of ['A', 'B']) {
    // The promise is awaited only after the server's answer, because it can't settle earlier.
    const inserted = input.insertPgn(view, '1. e4 *');
    server.answer('insert-pgn-fragment', { nodes: [makeBlock(bookSchema, 'chess_game', null, name, '1. e4 *')] });
    await inserted;
  }
  view.dispatch(view.state.tr.insertText('End'));
  // Reads only the first chapter, so a game that slipped into the second would be missing here.
  // The first child of a game is its title, which leaves out the moves.
  const texts = view.state.doc.firstChild?.firstChild?.children.map(({ firstChild }) => firstChild?.textContent);
  expect(texts).toEqual(['One', 'Text', 'A', 'B', 'End']);
  view.destroy();
});

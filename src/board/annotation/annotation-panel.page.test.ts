/*
 * Drives the annotation panel in a real browser as a user would, and checks what reaches the game.
 * Most tests open a game on a board with `annotate`, then type, tap, step or let a co-author's
 * version of the game arrive, and compare the PGN, the move's comments or the displayed text. The
 * import below is needed for its side effects, since the later one brings in just a type. Dialogs,
 * timers and the stored view are shared by the whole page, so they are reset after each test.
 */
import './annotation-panel.ts';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { Move } from '../../chess/move.ts';
import { readGame } from '../../chess/test-games.ts';
import { KeyboardShortcuts } from '../../foundation/input/shortcuts.ts';
import { html, htmlToFragment } from '../../foundation/markup.ts';
import { chromiumTest, compose, endWord, pasteEvent } from '../../foundation/page/test-browsers.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { BoardDriver } from '../test-board.ts';
import type { AnnotationPanel } from './annotation-panel.ts';

/**
 * Searches anew at each call, in a dialog's panel or in a placed one with the same id. The cast
 * hides that the result can be null: `area()` is null in the rich view, and some tests rely on
 * that.
 */
const find = <Found extends HTMLElement>(selector: string) =>
  document.querySelector(`#anno-board-main ${selector}`) as Found;
const tap = (selector: string) => find(selector).dispatchEvent(new Event('tap', { bubbles: true }));
const area = () => find<HTMLTextAreaElement>('textarea');
const rich = () => find('.ov-move-comment-editor-style');
const heading = () => find('.ov-move-notation')?.textContent.trim();
/**
 * '0' is the text before the move, '1' the text after it.
 */
const side = () => find<HTMLInputElement>('[name=commentPosition]:checked').value;
const chooseSide = (value: number) => find(`[name=commentPosition][value="${value}"]`).click();
const switchView = () => find('.ov-wysiwyg-toggle input').click();

/** Changes the text without a key, as pasting and dictating do. */
function enter(text: string): void {
  area().value = text;
  area().dispatchEvent(new InputEvent('input', { bubbles: true }));
}

function pasteIntoRich(markup: string): void {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/html', markup);
  rich().dispatchEvent(pasteEvent(clipboardData));
}

/** Opens the dialog at the start of a game. */
function annotate(pgn: string) {
  // The board stands before the first move, and the panel then shows that move. `first` stays the
  // move object of this game, while `moves` writes the PGN anew at each call, so it also shows
  // what a co-author has changed.
  const driver = BoardDriver.withGame(pgn);
  driver.board.launchAnnotatePanel();
  const { board, list } = driver;
  return { board, list, first: list.moveList.getFirstMove(), moves: () => list.moveList.toPGN() };
}

afterEach(() => {
  vi.useRealTimers();
  DialogElement.closeAllOpen();
  for (const dialog of document.querySelectorAll<DialogElement>('ov-dialog')) dialog.destroy();
  // The chosen view is remembered here, and would decide in which view the next test opens.
  localStorage.removeItem('move-comment-editor:options');
});

// First of all: later the formatter has been loaded.
test('the heading shows a comment formatted as soon as it can', async () => {
  annotate('1. e4 {**Best**} *');
  await expect.poll(() => find('.ov-annotation-move-output strong')?.textContent).toBe('Best');
});

test('the panel follows the board, also into another game, and never shows a hidden move', async () => {
  const { board, list } = annotate('1. e4 e5 2. Nf3 *');
  expect(heading()).toBe('1.e4');
  // The panel follows the board with a delay, so the heading has to be polled.
  list.gotoPly(1);
  await expect.poll(heading).toBe('1...e5');
  expect(list.querySelector('.ov-move-black')?.textContent.trim()).toBe('e5');

  // In a game without moves the text field stays in the document, but is hidden.
  board.setFromGame(readGame('*'));
  await expect.poll(heading).toBeUndefined();
  expect(area().checkVisibility()).toBe(false);

  // At the beginning the panel would show 1.d4 and its comment. Because the move is obscured,
  // heading and text must both stay empty.
  board.setFromGame(readGame('1. d4 {The solution} *'));
  list.jumpToBeginning();
  list.moveList.getFirstMove().obscure = true;
  board.launchAnnotatePanel();
  expect([heading(), area().value]).toEqual([undefined, '']);
});

test('symbols are toggled and reset, and those without a cell are kept', () => {
  const { board, list, first } = annotate('1. e4 $1 $23 $219 *');
  const told = vi.fn();
  board.eventHub.on('glyphsChanged', told);
  expect(find('tbody').querySelectorAll('tr > td')).toHaveLength(32);
  expect(find('[data-nag="22"]').ariaLabel).toBe('Zugzwang');
  expect(find('.ov-annotate-nag-selected').textContent).toBe('!');

  // Adds a symbol beside the first instead of replacing it: "!" and "?" then read as "e4!?" in the
  // list. The event carries all symbols of the move, also the two without a cell.
  tap('[data-nag="2"]');
  expect(told).toHaveBeenCalledExactlyOnceWith({ glyphs: [1, 2, 23, 219], move: first });
  expect(list.querySelector('.ov-nag-mistake')?.textContent).toContain('e4!?');

  // Takes away 1 and 2, which have cells. 23 and 219 stay, because the user can't see them here.
  tap('.ov-annotate-reset-nag-button');
  expect(first.nags).toEqual([23, 219]);
  expect(list.querySelector('.ov-nag-mistake')).toBeNull();
});

test('the keyboard chooses symbols with the arrow keys, and leaves them with one more Tab', async () => {
  const { first } = annotate('1. e4 *');
  await userEvent.click(find('.ov-tab:last-child'));
  find('[data-nag="1"]').focus();
  // From cell 1 the keys go right to 2, down, and back up to 2, where Enter chooses it. A single
  // Tab then leaves all the cells for the button behind them.
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{ArrowUp}{Enter}{Tab}');
  expect([first.nags, document.activeElement?.textContent]).toEqual([[2], 'Reset']);
});

test('the comments of a side are one text, and an empty side stays chosen', () => {
  const { moves } = annotate('{One} {two} 1. e4 *');
  expect([side(), area().value]).toEqual(['0', 'One two']);
  // A key that changes no text must not store the joined text, or two comments would become one in
  // the PGN.
  area().dispatchEvent(new KeyboardEvent('keyup', { key: 'ArrowLeft', bubbles: true }));
  expect(moves()).toBe('{ One } { two } 1.e4');
  enter('Both');
  chooseSide(1);
  expect([side(), area().value]).toEqual(['1', '']);
  enter('After');
  expect(moves()).toBe('{ Both } 1.e4 { After }');
  chooseSide(0);
  // Text of nothing but a space removes the comment.
  enter(' ');
  expect(moves()).toBe('1.e4 { After }');
});

test('a burst of typing is stored at its first key and after its last', () => {
  const { first } = annotate('1. e4 *');
  vi.useFakeTimers();
  // The first text is stored at once. Each later one starts the wait of 250 ms again: "abc" comes
  // at 498 ms, the loop ends at 747 ms, and the one millisecond after it stores the text.
  for (const text of ['a', 'ab', 'abc']) {
    enter(text);
    vi.advanceTimersByTime(249);
    expect(first.postCommentArray).toEqual(['a']);
  }
  vi.advanceTimersByTime(1);
  expect(first.postCommentArray).toEqual(['abc']);
});

test.each<[string, (game: ReturnType<typeof annotate>) => unknown]>([
  ['closing the dialog', () => DialogElement.closeAllOpen()],
  ['a step', ({ list }) => list.jumpToEnd()],
  ['annotating another move', ({ board, first }) => board.launchAnnotatePanel(first.next, 0)],
  ['the other side', () => chooseSide(0)],
  ['the other view', switchView],
  ['the end of the board', ({ board }) => board.destroy()],
])('text that is still waiting reaches its own move before %s', (_, interrupt) => {
  const game = annotate('1. e4 e5 *');
  // The first text is stored at once, so it takes a second one to have something waiting. The PGN
  // is read right after the interruption, without polling: the text must be stored by then.
  enter('B');
  enter('Best by test');
  interrupt(game);
  expect(game.moves()).toBe('1.e4 { Best by test } 1...e5');
});

chromiumTest.each(['markdown', 'wysiwyg'])(
  'what a user types in the %s view stands once if a co-author changes the comment meanwhile',
  async (viewType) => {
    // Has to be stored before the panel opens, which starts in this view.
    localStorage.setItem('move-comment-editor:options', JSON.stringify({ viewType }));
    const { list, moves } = annotate('1. e4 {one} *');
    const isRich = viewType === 'wysiwyg';
    await userEvent.click(isRich ? rich() : area());
    await userEvent.keyboard('{End} ');
    // The co-author's version arrives after the user's space, and the next one in the middle of a
    // composed word. `replace` changes just the first hyphen, so "-one" becomes "--one". The
    // second `compose` replaces "t" by "two", and neither may be left behind twice.
    list.renewGame(readGame('1. e4 {-one} *'));
    await compose('t');
    list.renewGame(readGame(moves().replace('-', '--')));
    await compose('two');
    await endWord('two');
    await expect.poll(moves).toContain('{ --one two }');
    await expect.poll(() => (isRich ? rich().textContent : area().value)).toBe('--one two');
  },
);

test.each([
  ['leaves the text', () => (document.activeElement as HTMLElement).blur()],
  ['looks at the other view', switchView],
])("a co-author's change that had to wait shows once the user %s", async (_, leave) => {
  localStorage.setItem('move-comment-editor:options', JSON.stringify({ viewType: 'wysiwyg' }));
  const { list, moves } = annotate('1. e4 {one} *');
  await userEvent.click(rich());
  await userEvent.keyboard('{End} '); // Markdown would lose the space, so the change has to wait
  list.renewGame(readGame('1. e4 {-one} *'));
  expect(rich().textContent).toBe('one ');
  leave();
  // After the first way of leaving, the rich view is still there and `area()` is null. After the
  // second, the text field has taken its place.
  await expect.poll(() => area()?.value ?? rich().textContent).toBe('-one');
  expect(moves()).toContain('{ -one }');
});

test.each([
  ['markdown', 'before what a co-author begins there', 'We', 'We They', 'We agree They'],
  ['wysiwyg', 'before what a co-author begins there', 'We', 'We They', 'We agree They'],
  ['markdown', 'behind a sign that a co-author has changed', 'We!', 'We?', 'We? agree'],
  ['wysiwyg', 'behind a sign that a co-author has changed', 'We!', 'We?', 'We? agree'],
])('a user goes on writing in the %s view %s', async (viewType, _, before, changed, result) => {
  // The user's place in the text must survive the change. In "We They" it stays behind "We", so "
  // agree" gives "We agree They". In "We?" it stays behind the new sign.
  localStorage.setItem('move-comment-editor:options', JSON.stringify({ viewType }));
  const { list, moves } = annotate(`1. e4 {${before}} *`);
  await userEvent.click(viewType === 'wysiwyg' ? rich() : area());
  await userEvent.keyboard('{End}');
  list.renewGame(readGame(`1. e4 {${changed}} *`));
  await userEvent.keyboard(' agree');
  await expect.poll(moves).toContain(`{ ${result} }`);
});

test('a panel that a screen has placed gives waiting text to the old move, and heeds its attributes', () => {
  const { board, list } = BoardDriver.withGame('1. e4 e5 *');
  // The id is the one that `find` looks for, and launching uses this panel instead of opening a
  // dialog.
  board.after(
    htmlToFragment(html`<annotation-panel id="anno-board-main" data-board-id="main" no-actions></annotation-panel>`),
  );
  board.launchAnnotatePanel();
  enter('B');
  enter('Best');
  // "Best" is still waiting and must go to 1.e4, not to the move that is shown next. In the PGN
  // the two comments stand side by side, but the first follows 1.e4 and the second precedes
  // 1...e5.
  board.launchAnnotatePanel(list.moveList.getLastMove(), 0);
  enter('Then');
  expect(list.moveList.toPGN()).toBe('1.e4 { Best } { Then } 1...e5');
  expect(find('.ov-annotation-actions').checkVisibility()).toBe(false);
  // The cleanup after each test removes dialogs only, so a placed panel has to go here. Otherwise
  // the next launch in this test would use it again.
  (board.nextElementSibling as AnnotationPanel).destroy();
  board.nextElementSibling?.remove();

  board.setAttribute('no-annotation-comments', '');
  board.launchAnnotatePanel();
  expect([area(), find('move-glyph-entry').checkVisibility()]).toEqual([null, true]);
});

test('the comment of a game without moves can be edited', () => {
  const { board, list } = annotate('{A study} *');
  // Without a move to hold it, the comment belongs to the start of the list, which is passed as if
  // it were a move.
  board.launchAnnotatePanel(list.moveList.getListStart(), 0);
  enter('A fine study');
  expect(list.toPGN()).toContain('{ A fine study }');
});

test('the commands act on the move in the heading, where the screen allows them', () => {
  const { board, list, first, moves } = annotate('1. e4 e5 (1... c5 2. Nf3) 2. d4 -- *');
  const show = (move: Move | undefined) => board.launchAnnotatePanel(move, 1);
  // While this is suppressed, the buttons for promoting and deleting must leave the line with
  // 1...c5 as it is.
  list.suppress = { deleteLineToEnd: true };
  show(first.next?.variations?.[0]);
  tap('.ov-annotation-promote-variation');
  tap('.ov-annotation-delete-variation');
  show(list.moveList.getLastMove());
  tap('.ov-annotation-delete-variation');
  expect(moves()).toBe('1.e4 e5 ( 1...c5 2.Nf3 ) 2.d4');

  list.suppress = undefined;
  show(first.next?.variations?.[0]);
  tap('.ov-annotation-promote-variation');
  // After the promotion the main line is 1.e4 c5 2.Nf3. The last move is now 2.Nf3, and deleting
  // removes it, while 2.d4 stays in the variation.
  show(list.moveList.getLastMove());
  tap('.ov-annotation-delete-variation');
  expect(moves()).toBe('1.e4 c5 ( 1...e5 2.d4 )');
});

test('the rich view keeps the text, is remembered, takes commands and keeps its keys from the board', async () => {
  const { board, list, first } = annotate('1. e4 {_Best_} e5 *');
  switchView();
  expect(rich().innerHTML).toBe('<p><em>Best</em></p>');
  // Going back must give the same Markdown, with underscores, though asterisks would mean the
  // same.
  switchView();
  expect(area().value).toBe('_Best_');
  switchView();
  board.launchAnnotatePanel(first.next, 1);

  await userEvent.click(rich());
  // `[[` types a single bracket. The finished command leaves the text and becomes an arrow on the
  // move, so "rapid" is all that remains as comment.
  await userEvent.keyboard('rapid [[%cal Gd2d4]');
  expect([first.next?.postCommentArray, first.next?.toBoardAnno(false)]).toEqual([['rapid'], '[%cal Gd2d4]']);
  expect(board.isFlipped()).toBe(false);

  // A step must not take the focus from the editor. The flag belongs to the class and so to the
  // whole page: it has to be cleared when the dialog closes.
  list.jumpToStart();
  await expect.poll(heading).toBe('1.e4');
  expect([document.activeElement, KeyboardShortcuts.ignoreContentEditable]).toEqual([rich(), true]);
  DialogElement.closeAllOpen();
  expect(KeyboardShortcuts.ignoreContentEditable).toBe(false);
});

/**
 * Markup with scripts and handlers, links in HTML and in Markdown whose scheme is disguised by
 * case or a coded tab, and signs with a meaning in PGN. There, a brace ends the comment, so 2. Ke2
 * would be read as a move, and a percent sign at the start of a line hides that line.
 */
const ATTACKS = [
  '<script>alert(1)</script><img src=x onerror=alert(1)><p onclick="alert(1)">text</p>',
  '<a href="javascript:alert(1)">a</a> <a href=" java&#9;script:alert(1)">b</a> <img src="data:text/html,x">',
  '[a](javascript:alert(1)) ![b](JaVaScRiPt:alert(1)) <javascript:alert(1)>',
  'ends} 2. Ke2 {here\n} and\n% here',
];

// Four texts in three ways make twelve tests.
test.each(ATTACKS.flatMap((text) => ['typed', 'opened in the rich view', 'pasted into it'].map((way) => [text, way])))(
  '%j does no harm when it is %s',
  (text, way) => {
    const { list, first } = annotate('1. e4 e5 *');
    if (way !== 'pasted into it') enter(text);
    if (way !== 'typed') switchView();
    if (way === 'pasted into it') pasteIntoRich(text);
    for (const place of [list, find('.ov-annotation-move-output'), find('move-comment-editor')]) {
      expect(place.querySelector('script, [onerror], [onclick]')).toBeNull();
      for (const link of place.querySelectorAll<HTMLAnchorElement & HTMLImageElement>('a, img[src]')) {
        // An image has no `href`, so its `src` is checked. Both properties give the resolved
        // address, in which a disguised scheme would show.
        expect(link.href ?? link.src).toMatch(/^http/);
      }
    }
    // Reading the PGN again proves that the text stayed inside its comment: there are still two
    // moves. The last check makes sure that the comment wasn't simply dropped.
    const again = readGame(list.toPGN()).moveList;
    expect(again.getLalgArray()).toEqual(['e2e4', 'e7e5']);
    expect(again.getFirstMove().postCommentArray?.[0]?.trim()).toBe(first.postCommentArray?.[0]);
    expect(first.hasComments()).toBe(true);
  },
);

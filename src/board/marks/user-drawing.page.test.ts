/*
 * Drives a board with strokes, rests and taps, and checks which arrows and coloured squares stand
 * on it afterwards. Marks are told apart by type: in progress during a stroke, the player's own
 * once it ends, and stored ones that belong to a move. The first tests cover which gestures draw
 * and what removes a mark. The later ones save marks and step through the moves, because stepping
 * away and back shows what was really stored.
 */
import { expect, test, vi } from 'vitest';
import { LongPressEvent } from '../../foundation/input/long-press.ts';
import { BoardDriver } from '../test-board.ts';

const DRAWING = { allowdrawing: 'true' };
const TOUCH = { pointerType: 'touch' };

/** Draws with the mouse's second button: "e2e4", or "d5d5" for a square; "+" holds shift, "^" ctrl. */
async function draw(driver: BoardDriver, ...strokes: string[]): Promise<void> {
  for (const stroke of strokes) {
    // The pattern tries "off" before two characters, or "e2off" would end at "of". The signs are
    // looked for in the whole stroke, so "d2d4+^" gives d2, d4 and both keys.
    const [, from = '', to = ''] = /(..)(off|..)/.exec(stroke) ?? [];
    await driver.drag(from, to, { button: 2, shiftKey: stroke.includes('+'), ctrlKey: stroke.includes('^') });
  }
}

/**
 * The long press is dispatched by hand, so no test has to wait for it. The stroke begins where the
 * pointerdown was, not at the long press, so the pointerdown must be sent first.
 */
function rest(driver: BoardDriver, square: string, pointer = TOUCH): void {
  driver.send('pointerdown', driver.point(square), pointer);
  driver.board.getSquaresContainer().dispatchEvent(new LongPressEvent(new PointerEvent('pointerdown')));
}

/** The types of the arrows and the names of the coloured squares. */
function seen({ board }: BoardDriver): string[] {
  // The type is the last part of an arrow's third class: a finished stroke reads as its colour, a
  // stored arrow as "moveAnnotation". Arrows keep their order on the page, squares are sorted.
  const arrows = [...board.querySelectorAll('.ov-board-arrow')];
  const squares = [...board.querySelectorAll<HTMLElement>('[class*=ov-colour-square]')];
  return [
    ...arrows.map((arrow) => arrow.classList[2]?.split('-').at(-1) ?? ''),
    ...squares.map((square) => square.dataset.squareId ?? '').sort(),
  ];
}

function withStoredMarks(): BoardDriver {
  const driver = new BoardDriver(undefined, DRAWING);
  driver.tap('e2');
  driver.tap('e4');
  const move = driver.list.moveList.getFirstMove();
  move.setBoardAnnotationsFromJson({
    postArrows: [{ arrowMove: 'g1f3', arrowColour: '#00f' }],
    postSquares: [{ squareMove: 'f7f7', squareColour: '#f00' }],
  });
  driver.board.drawMoveAnnotations(move);
  driver.board.settle();
  return driver;
}

// Arrows and squares differ when the colour changes: "e2e4" and then "e2e4+" leaves a red arrow,
// but "d5d5" and then "d5d5+" leaves nothing, as a marked square is cleared whatever the new
// colour is.
test.each([
  ['keys choose the colour', ['a2a4', 'b2b4+', 'c2c4^', 'd2d4+^'], ['green', 'red', 'yellow', 'blue']],
  ['the same arrow again removes it', ['e2e4', 'e2e4'], []],
  ['another colour replaces the first', ['e2e4', 'e2e4+'], ['red']],
  ['the way back is another arrow', ['e2e4', 'e4e2'], ['green', 'green']],
  ['a stroke within a square marks it', ['d5d5'], ['d5']],
  ['the same square again is unmarked', ['d5d5', 'd5d5+'], []],
  ['beside the board nothing is drawn', ['e2off'], []],
])('%s', async (_, strokes, marks) => {
  const driver = new BoardDriver(undefined, DRAWING);
  await draw(driver, ...strokes);
  expect([seen(driver), driver.events]).toEqual([marks, []]);
});

test('nothing is drawn where drawing is not allowed, disabled or over', async () => {
  const plain = new BoardDriver(undefined, { 'enable-markers': 'true' });
  await draw(plain, 'e2e4', 'd5d5');
  expect(seen(plain)).toEqual([]);
  const driver = new BoardDriver(undefined, DRAWING);
  driver.board.setDrawingDisabled(true);
  await draw(driver, 'e2e4', 'd5d5');
  driver.board.setDrawingDisabled(false);
  driver.board.destroy();
  await draw(driver, 'e5e5');
  expect(seen(driver)).toEqual([]);
});

test('a tap wipes the marks of the player; stored ones go when he draws over them', async () => {
  const driver = withStoredMarks();
  await draw(driver, 'd2d4', 'd5d5');
  driver.tap('a5');
  expect(seen(driver)).toEqual(['moveAnnotation', 'f7']);
  // Drawing over a stored mark takes it away and puts no green one in its place, so one stroke for
  // each empties the board.
  await draw(driver, 'g1f3', 'f7f7');
  expect(seen(driver)).toEqual([]);
});

test.each([
  ['pointerup', ['green']],
  ['pointercancel', []],
])('a finger that has rested on an empty square draws, until "%s"', (end, marks) => {
  const driver = new BoardDriver(undefined, DRAWING);
  rest(driver, 'e3');
  // The square lights up as soon as the finger has rested, before it moves; on the way to e5 the
  // arrow in progress replaces it.
  expect(seen(driver)).toEqual(['e3']);
  driver.send('pointermove', driver.point('e5'), TOUCH);
  expect(seen(driver)).toEqual(['inProgressArrow']);
  driver.send(end, driver.point('e5'), TOUCH);
  expect([seen(driver), driver.events]).toEqual([marks, []]);
});

test('on a board that takes no moves a resting finger draws from a piece too, and a resting mouse does not', () => {
  const driver = new BoardDriver(undefined, { ...DRAWING, disablePieceMovement: 'true' });
  // A mouse press is turned down before it is remembered, so the long press finds nothing to draw
  // from. The finger on e2 may draw because, without piece movement, it can't mean a move.
  rest(driver, 'd2', { pointerType: 'mouse' });
  driver.send('pointerup', driver.point('d4'));
  rest(driver, 'e2');
  driver.send('pointerup', driver.point('e4'), TOUCH);
  expect(seen(driver)).toEqual(['green']);
});

test('however long a finger rests, it still drags, names a target and takes a pre-move back', () => {
  const driver = new BoardDriver(undefined, { ...DRAWING, 'pre-moving': 'true' });
  const slowly = (from: string, to = from) => {
    rest(driver, from);
    driver.send('pointerup', driver.point(to), TOUCH);
    driver.board.settle();
  };
  // After e2e4 it is Black's turn, so d2d4 becomes a pre-move. The rest on a5 takes it back
  // instead of marking a5, and e7 then selects a pawn, for which e5 is a target. The final
  // placement has e4 and e5 but no d4.
  slowly('e2', 'e4');
  slowly('d2', 'd4');
  expect(seen(driver)).toEqual(['preMove']);
  slowly('a5');
  slowly('e7');
  slowly('e5');
  expect([seen(driver), driver.placement()]).toEqual([[], 'rnbqkbnr/pppp1ppp/8/4p3/4P3/8/PPPP1PPP/RNBQKBNR']);
});

test('marks are saved with the last move, in board terms and each once', async () => {
  const driver = withStoredMarks();
  const { board, list } = driver;
  const move = list.moveList.getFirstMove();
  const [saved, changed] = [vi.fn(), vi.fn()];
  board.eventHub.on('savedBoardAnnotations', saved);
  list.on('moveListChanged', changed);
  await draw(driver, 'b1c3+');
  // Turning the board between the strokes shows that squares are saved by name, not by where they
  // are on the screen.
  board.flipBoard();
  await draw(driver, 'd2d4', 'd5d5^');
  board.saveBoardAnnotations();
  expect([saved.mock.calls, changed.mock.calls]).toEqual([[[{ move }]], [[{}]]]);
  // Stepping back and forward draws the marks again from the move, now as stored ones. The second
  // save must not add them to the move once more.
  list.backMove();
  list.forwardMove();
  board.saveBoardAnnotations();
  expect(move.arrowsAndSquaresToCodeString()).toBe('[%csl Rf7,Yd5][%cal Bg1f3,Gd2d4,Rb1c3]');
  driver.tap('a5');
  expect(seen(driver)).toEqual(['moveAnnotation', 'moveAnnotation', 'moveAnnotation', 'd5', 'f7']);
});

test('saved marks belong to their move, and not to the next one that is saved', async () => {
  const driver = new BoardDriver(undefined, DRAWING);
  const { board, list } = driver;
  for (const square of ['e2', 'e4', 'e7', 'e5']) driver.tap(square);
  list.jumpToBeginning();
  for (const mark of ['d2d4', 'd7d5']) {
    list.forwardMove();
    await draw(driver, mark);
    board.saveBoardAnnotations();
  }
  const first = list.moveList.getFirstMove();
  expect([first, first.next].map((move) => move?.arrowsAndSquaresToCodeString())).toEqual([
    '[%cal Gd2d4]',
    '[%cal Gd7d5]',
  ]);
});

// Marks saved at the start position, while a move follows it, are kept with that move as those
// before it: `toBoardAnno(true)` gives them, `toBoardAnno(false)` those after it. A save adds to
// what is there, so b2b4 joins a2a4, and d5 joins the stored f7.
test('saving keeps the stored marks that the player has not seen', async () => {
  const driver = withStoredMarks();
  const { board, list } = driver;
  const move = list.moveList.getFirstMove();
  list.backMove();
  await draw(driver, 'a2a4');
  board.saveBoardAnnotations();
  list.jumpToBeginning();
  await draw(driver, 'b2b4');
  board.saveBoardAnnotations();
  driver.tap('e2');
  driver.tap('e4');
  await draw(driver, 'd5d5');
  board.saveBoardAnnotations();
  expect([move.toBoardAnno(true), move.toBoardAnno(false)]).toEqual([
    '[%cal Ga2a4,Gb2b4]',
    '[%cal Bg1f3][%csl Rf7,Gd5]',
  ]);
});

test('marks saved before there is a move stay with the start position until they are drawn away', async () => {
  const driver = new BoardDriver(undefined, DRAWING);
  const { board, list } = driver;
  await draw(driver, 'd2d4', 'd5d5');
  board.saveBoardAnnotations();
  list.jumpToBeginning();
  expect(seen(driver)).toEqual(['moveAnnotation', 'd5']);
  await driver.drag('e2', 'e4');
  list.backMove();
  // The square is a stored mark by now, so this stroke removes it. Saving has to record the
  // removal too, or d5 would be back after the steps forward and back.
  await draw(driver, 'd5d5');
  board.saveBoardAnnotations();
  list.forwardMove();
  list.backMove();
  expect(seen(driver)).toEqual(['moveAnnotation']);
});

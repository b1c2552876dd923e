// A user who edits and trains repertoires for weeks, while messages get lost and the app starts again and again.
import { expect, test, vi } from 'vitest';
import { allNodes } from '../../src/chess/move-list-search.ts';
import { BLACK, WHITE } from '../../src/chess/piece.ts';
import { type Dice, oneOf, readMoves } from '../../src/chess/test-games.ts';
import { DAY, HOUR } from '../../src/foundation/time/units.ts';
import { whenIdle } from '../../src/foundation/util/next-turn.ts';
import { nameOf } from '../../src/openings/control/move-references.ts';
import { type TestDevice, TestService } from '../../src/openings/control/test-device.ts';
import { act, begin, contents, type Deed, live, repertoiresOf } from '../../src/openings/control/test-user.ts';
import type { Repertoire } from '../../src/openings/model/repertoire.ts';
import { DialogElement } from '../../src/ui/notices/dialog.ts';
import { eachSeed } from './each-seed.ts';
import { checkAnswer, checkQuestion, figuresOf, trainedMoves } from './learning-rules.ts';

/**
 * These are rounds and not calendar days. Before each one, the clock moves on by 0 hours up to 2
 * days and 11 hours, so 40 rounds span at most about 98 days, plus the seconds spent on training.
 */
const DAYS = 40;
const MAX_REPERTOIRES = 5;
const GAMES = [
  '1. e4 e5 (1... c5 2. Nf3) 2. Nf3 Nc6 3. Bb5 *',
  '1. e4 (1. d4 d5) e5 2. Nf3 (2. Nc3 Nf6) 2... Nc6 *',
  '1. e4 c6 2. d4 d5 3. e5 (3. Nc3 dxe4) 3... Bf5 *',
  '1. d4 d5 2. Nf3 Nf6 *',
  '1. Nf3 d5 2. d4 Nf6 3. c4 *',
];

/** Something that a user does with the current repertoire. Returns its description. */
type Use = (repertoire: Repertoire, device: TestDevice, dice: Dice) => string;

/** Answers moves as the trainer asks them. It may stop only when no move is due or new. */
const train: Use = (repertoire, { data }, dice) => {
  // From 0 to 11. With 0, the loop doesn't run and `isOver` stays false, so the check for unseen
  // moves is skipped.
  const count = dice(12);
  repertoire.startTrainingFromPosition(repertoire.startPositionFen);
  let isOver = false;
  for (let i = 0; i < count && !isOver; i++) {
    const { moveNode, newMove = false } = data.getNextScheduledPosition() ?? {};
    isOver = !moveNode;
    // The faked date moves only when it is set, so each question has to take its 8 seconds here.
    vi.setSystemTime(Date.now() + 8000);
    const errsOnTheWay = dice(8) === 0;
    // One question in eight gets no answer. It uses up a turn, but `isOver` stays false, so the
    // next turn asks the trainer again.
    if (!moveNode || errsOnTheWay) continue;
    checkQuestion(moveNode, repertoire);
    const isCorrect = dice(4) > 0;
    // Not awaited: `checkAnswer` looks at the move before this promise can settle, so the answer
    // must count on the device at once. A rejection is ignored, because messages may get lost
    // here.
    repertoire.updateLearnedMove(moveNode.move, isCorrect, newMove, data.changes).catch(() => {});
    checkAnswer(moveNode, isCorrect);
  }
  repertoire.reinitSpacedRep();
  // Holds only if the trainer ran out of questions. If `count` ended the loop, new moves may be
  // left.
  if (isOver) expect(repertoire.getTrainingNumbers().totalUnseen, 'new moves that were not asked').toBe(0);
  return `train ${count} moves`;
};

/**
 * Trains the repertoires of one colour together, with the same checks as `train`. Then it makes
 * the user's own repertoire current again, since later deeds and `shown` work on the current one.
 */
const trainColour: Use = (repertoire, device, dice) => {
  const trained = train(device.controller.trainAll(repertoire.ourColour), device, dice);
  device.controller.setCurrentRepertoire(repertoire);
  return `${trained} of all repertoires of this colour`;
};

/**
 * Imports one of the games with 0, 1 or 2 as the setting for alternatives, and checks at once,
 * without waiting for the promise, that its moves are there. The repertoire may hold more moves
 * than the game.
 */
const importGame: Use = (repertoire, { controller }, dice) => {
  const game = oneOf(GAMES, dice);
  const alternatives = dice(3);
  void controller.importPGNIntoCurrentRepertoire(game, 0, alternatives);
  const moves = allNodes(readMoves(game).getFirstMove()).filter(({ atEnd }) => !atEnd);
  // Must have the same form as the result of `nameOf`, or the comparison below can't match.
  const names = moves.map((move) => `${move.toPositionKey()} ${move.toLALG()}`);
  const isWhole = alternatives < 2; // otherwise, alternatives to own moves are left out
  if (isWhole) expect(repertoire.collectMoves().map(nameOf)).toEqual(expect.arrayContaining(names));
  return `import ${game}, with alternatives ${alternatives}`;
};

/** Moves a move one place up among its alternatives. */
const promote: Use = (repertoire, { controller }, dice) => {
  // Each choice is a function and not a list, so that the same position can be read again after
  // the promotion.
  const choices = repertoire.getPositionsAsArray().map((position) => () => {
    const moves = position.getOrderedMovesForRepertoire(repertoire).filter(({ isLineEnd }) => !isLineEnd);
    return moves.map(({ toKey }) => toKey);
  });
  // The empty choice keeps the list from being empty when no position has alternatives.
  const order = oneOf([() => [], ...choices.filter((moves) => moves().length > 1)], dice);
  const expected = order();
  const node = controller.getOpeningTreeNodeFromPosition(expected[1] ?? '');
  if (!node?.moveNode || node.moveNode.toKey !== expected[1]) return 'promote nothing';
  controller.promoteOpeningTreeBranch(node);
  const [first, second, ...others] = expected;
  // With the moves a, b, c, promoting b must give b, a, c: only the first two change places.
  expect(order(), 'the moves after a promotion').toEqual([second, first, ...others]);
  return `promote ${nameOf(node.moveNode)}`;
};

/** Removes a move and what follows it. The moves to which other lines lead must stay. */
const remove: Use = (repertoire, { controller }, dice) => {
  const moves = repertoire.collectMoves();
  const node = controller.getOpeningTreeNodeFromPosition(oneOf([undefined, ...moves], dice)?.toKey ?? '');
  if (!node?.moveNode) return 'remove nothing';
  const others = moves.filter((move) => move !== node.moveNode);
  const reached = new Set([repertoire.startPositionFen]);
  // A loop over a Set also visits what is added meanwhile, so this follows the moves as far as
  // they lead. Take S to A, A to B, S to C and C to B: without S to A, it reaches C and then B. So
  // C to B must stay, while A to B needn't, as nothing leads to A.
  for (const key of reached) for (const { fromKey, toKey } of others) if (fromKey === key) reached.add(toKey);
  controller.removeOpeningTreeBranch(node);
  const kept = others.filter(({ fromKey }) => reached.has(fromKey)).map(nameOf);
  expect(repertoire.collectMoves().map(nameOf)).toEqual(expect.arrayContaining(kept));
  return `remove ${nameOf(node.moveNode)}`;
};

/**
 * Renames through the real controller. The replaced dialog calls back at once, with the new name
 * under the field name that it was asked for.
 */
const rename: Use = (repertoire, { controller }, dice) => {
  const name = `Name ${dice(1000)}`;
  vi.spyOn(DialogElement, 'showTextInput').mockImplementation(({ inputName, okCallback }) => {
    okCallback?.({ getFormJSON: () => ({ [inputName]: name }) } as never);
    return undefined as never;
  });
  controller.renameRepertoire(repertoire);
  return `rename it to ${name}`;
};

const create: Use = (_, device, dice) => {
  if (repertoiresOf(device).length === MAX_REPERTOIRES) return 'create nothing';
  const name = `New ${dice(1000)}`;
  device.controller.createRepertoire(name, dice(2) ? WHITE : BLACK).catch(() => {});
  return `create ${name}`;
};

/** Deletes the repertoire, if others are left. */
const drop: Use = (repertoire, device) => {
  // At three or more, one is deleted, so this leaves at least two.
  if (repertoiresOf(device).length < 3) return 'keep it';
  device.controller.deleteRepertoire(repertoire);
  return 'delete it';
};

/**
 * Repeated entries are more likely: `train` comes up three times in twelve, `importGame` and
 * `create` twice each.
 */
const USES = [train, train, train, trainColour, importGame, importGame, promote, remove, rename, create, create, drop];

const useDevice: Deed = (device, dice, memory) => {
  const repertoire = repertoiresOf(device).length > 0 && device.controller.getCurrentRepertoire();
  if (!repertoire || dice(2) > 0) return act(device, dice, memory);
  // Read before the deed, which may rename or delete the repertoire.
  const { name } = repertoire;
  memory.log.push(`${name}: ${oneOf(USES, dice)(repertoire, device, dice)}`);
};

/** What a device shows with all branches open. It draws its figures anew, as whenever it comes into sight. */
async function shown(device: TestDevice): Promise<string[]> {
  const { list, tree } = device.controller;
  for (const move of device.controller.getCurrentRepertoire()?.collectMoves() ?? []) tree.markSelected(move.toKey);
  for (const { name } of list.getRepertoireTreeData().getRoot().children) list.redrawLabel(name, true);
  // The labels may be drawn only when the page is idle, so the rows are read after that.
  await new Promise<void>((drawn) => whenIdle(drawn));
  const rows = [list, tree].flatMap((each) => [...each.querySelectorAll('.ov-tree-label')]);
  const numbers = repertoiresOf(device).map((repertoire) => {
    const { numberScheduled } = repertoire.getNumberScheduled();
    return `${repertoire.name} ${JSON.stringify({ ...repertoire.getTrainingNumbers(), numberScheduled })}`;
  });
  for (const repertoire of repertoiresOf(device)) {
    const { due, learnt, count } = figuresOf(repertoire);
    const { totalLearning, totalUnseen } = repertoire.getTrainingNumbers();
    expect(totalLearning + totalUnseen, `the moves to train in ${repertoire.name}`).toBe(
      trainedMoves(repertoire).length,
    );
    const row = rows.find(
      (each) => each.querySelector('.ov-opening-repertoire-rep-node')?.textContent === repertoire.name,
    );
    // With 2 due and 3 of 10 learnt, this is "(2) 3/10", which splits into two parts. With none
    // due, trimming leaves only "3/10".
    const figures = `${due > 0 ? `(${due})` : ''} ${learnt}/${count}`;
    expect(row?.textContent.match(/\(\d+\)|\d+\/\d+$/g), `the figures of ${repertoire.name}`).toEqual(
      figures.trim().split(' '),
    );
  }
  return [...rows.map(({ textContent }) => textContent), ...numbers, ...contents(device)];
}

/** Lets all changes reach the service, after a new start if `isRestarted`. What the device shows must stay the same. */
async function arrive(device: TestDevice, isRestarted: boolean): Promise<void> {
  // The blank at the end keeps "New 1" from also matching the lines of "New 12".
  const names = repertoiresOf(device).map(({ name }) => `${name} `);
  // Taken before the restart, so that a change which the restart loses shows up as a difference.
  const before = contents(device);
  if (isRestarted) device.start();
  await device.settle();
  // A new repertoire appears only now.
  const after = contents(device).filter((line) => names.some((name) => line.startsWith(name)));
  expect(after, 'after all changes have arrived').toEqual(before);
}

test('a phone shows what is stored, as a device does that has just started', async () => {
  vi.spyOn(window, 'requestIdleCallback').mockImplementation((run) => Number(setTimeout(run)));
  vi.spyOn(DialogElement, 'showConfirm').mockImplementation((_, __, confirm) => confirm() as never);
  await eachSeed(async (dice, log) => {
    // Only the date is faked. Real timers go on, so waiting still works, and both devices count
    // due moves at the same moment.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 0, 1) });
    const [phone, other] = (await begin(['phone', 'other'], new TestService())) as [TestDevice, TestDevice];
    try {
      for (let day = 0; day < DAYS; day++) {
        vi.setSystemTime(Date.now() + dice(3) * DAY + dice(12) * HOUR);
        await live([phone], dice, 1 + dice(20), { deed: useDevice, log });
        await arrive(phone, dice(3) === 0);
        // Starting anew in each round, this device has to show what was stored, not what it
        // remembers.
        other.start();
        await other.settle();
        // `shown` lists the moves of the current repertoire, so both devices must have the same
        // one open.
        other.controller.setRepertoireByName(phone.controller.getCurrentRepertoire()?.name ?? '');
        expect(await shown(phone)).toEqual(await shown(other));
      }
    } finally {
      // Runs after a failure, too, so that the next seed doesn't find the devices, elements or
      // storage of this one.
      phone.close();
      other.close();
      document.body.replaceChildren();
      localStorage.clear();
    }
  });
});

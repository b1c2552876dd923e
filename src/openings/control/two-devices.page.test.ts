/*
 * Puts simulated devices of one user through changes, lost connections and starts, and checks that
 * what they show matches what the `TestService` has kept. `begin` opens the named devices on a
 * service, and a test then acts through a device's controller or through `device.data.changes`.
 * `settle()` has to be awaited before a result is read or before another device starts, since
 * changes are still under way until then. Most checks take `contents` of a device, start it again
 * and compare, while `answersTo` gives the times of the answers that the service holds for a move.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BoardState } from '../../chess/board-state.ts';
import { Move } from '../../chess/move.ts';
import { WHITE } from '../../chess/piece.ts';
import { seeded } from '../../chess/test-games.ts';
import { UnsentValue } from '../../foundation/storage/unsent-value.ts';
import { DAY, HOUR, MINUTE } from '../../foundation/time/units.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import type { RepertoireMoveNode } from '../model/move-node.ts';
import type { Repertoire } from '../model/repertoire.ts';
import { nameOf } from './move-references.ts';
import { type TestDevice, TestService } from './test-device.ts';
import { begin, contents, live, repertoiresOf } from './test-user.ts';

beforeEach(() => {
  // Only `Date` is faked, so promises and `setTimeout` still run for real. The clock stands still
  // until `setSystemTime` moves it, which lets tests compare the times of answers exactly.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 0, 1) });
  // Confirms at once by calling the third argument, so that an action that asks first goes through
  // without a click.
  vi.spyOn(DialogElement, 'showConfirm').mockImplementation((_, __, confirm) => confirm() as never);
});

// Devices keep unsent data between starts on purpose, so whatever a test leaves in `localStorage`
// has to go, or the next test's devices could take it over.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  DialogElement.closeAllOpen();
  document.body.replaceChildren();
  localStorage.clear();
});

test.each([
  ...[1, 2, 3, 4].map((seed) => ({ names: ['phone', 'tablet'], seed })),
  ...[3, 15].map((seed) => ({ names: ['phone', 'phone'], seed })), // two tabs of one device
])(
  'two devices or tabs agree in the end, whatever happens, and no answer is missing ($names $seed)',
  async ({ names, seed }) => {
    const service = new TestService();
    const devices = await begin(names, service);
    const { answers, dropped, hasLostRepertoire } = await live(devices, seeded(seed), 200);
    // Both devices settle before either starts again. If the first one started earlier, it would
    // load a state without the last changes of the second, and the two could differ for that
    // reason alone.
    for (const device of devices) await device.settle();
    for (const device of devices) {
      device.start();
      await device.settle();
    }
    const [phone, tablet] = devices.map(contents);
    expect(phone).toEqual(tablet);
    // Once a repertoire was lost, the list is empty and no answers are compared, as their moves
    // may have gone with it. Otherwise each move that wasn't dropped must have exactly the times
    // at which it was answered, and the name is passed as the message to tell which move failed.
    for (const [name, times] of hasLostRepertoire ? [] : answers) {
      if (!dropped.has(name)) expect(service.answersTo(name), name).toEqual(times);
    }
  },
);

test.each([5, 6])('what a device shows is stored, whatever happens to its line (%i)', async (seed) => {
  const [phone] = (await begin(['phone'], new TestService({ replacesLearning: true }))) as [TestDevice];
  await live([phone], seeded(seed), 200);
  await phone.settle();
  // Taken after the device has settled but before it starts again, so the comparison is between
  // what it showed and what it loads.
  const shown = contents(phone);
  phone.start();
  await phone.settle();
  expect(contents(phone)).toEqual(shown);
});

test('answers from before the last start join newer ones of another device, also where these would be replaced', async () => {
  const service = new TestService({ replacesLearning: true });
  const [phone, tablet] = (await begin(['phone', 'tablet'], service)) as [TestDevice, TestDevice];
  void phone.controller.addMove(Move.createFromLalg('e2e4', BoardState.INITIAL_FEN), repertoiresOf(phone)[0]);
  await phone.settle();
  // The tablet starts only after the phone's e4 has settled, because it has to load that move to
  // answer it.
  tablet.start();
  await tablet.settle();
  const times: number[] = [];
  for (const device of [phone, tablet]) {
    const [repertoire] = repertoiresOf(device) as [Repertoire];
    const [move] = repertoire.collectMoves() as [RepertoireMoveNode];
    times.push(Date.now());
    // The phone closes before its reply, so the promise may be rejected. The empty `catch` keeps
    // that from failing the test as an unhandled rejection.
    repertoire.updateLearnedMove(move.move, true, false, device.data.changes).catch(() => {});
    vi.setSystemTime(Date.now() + MINUTE);
    // Closed before `settle()`, the phone has its answer only in its own store. The tablet answers
    // one `MINUTE` later and stays open.
    if (device === phone) phone.close();
  }
  // The order matters: the newer answer reaches the service first, and only then does the phone
  // start with its older one. The phone has to merge the two, so both times are expected, the
  // older first.
  await tablet.settle();
  phone.start();
  await phone.settle();
  // A move's name is its position, a space and the move. `UnsavedLearning.addTo` splits it at the
  // last space, as the position has spaces of its own.
  expect(service.answersTo(`${BoardState.fenStripMoveClockEP(BoardState.INITIAL_FEN)} e2e4`)).toEqual(times);
});

test('answers that an older version of the app has stored on the device reach the service', async () => {
  const service = new TestService();
  const [phone] = (await begin(['phone'], service)) as [TestDevice];
  void phone.controller.addMove(Move.createFromLalg('e2e4', BoardState.INITIAL_FEN), repertoiresOf(phone)[0]);
  await phone.settle();
  const [move] = (repertoiresOf(phone)[0] as Repertoire).collectMoves() as [RepertoireMoveNode];
  phone.close();
  const now = Date.now();
  // The record sits in a field `ld` here, which `recordOf` unwraps when the device starts. It has
  // a single answer, at `now`, so the service must end up with `[now]`.
  const ld = { history: [{ c: true, t: now }], firstAdded: now, totalSeen: 1, scheduledTime: now + DAY };
  // Written while the phone is closed, for the next start to take over. The key and the user must
  // be those that `UnsavedLearning` opens its store with, or the start finds nothing.
  new UnsentValue('ot-unsaved-learning', 'phone').write({ moves: { [nameOf(move)]: { ld } }, reviews: {} });
  phone.start();
  await phone.settle();
  expect(service.answersTo(nameOf(move))).toEqual([now]);
});

/**
 * Opens a phone with two repertoires for White, and cuts its connection. The first repertoire has 1. e4, which `add` adds
 * to the other, too, and `answer` answers.
 */
async function beginWithTwo() {
  const service = new TestService();
  const [phone] = (await begin(['phone'], service)) as [TestDevice];
  const { controller } = phone;
  // The promise is kept and awaited only after `settle()`, so the test doesn't wait for the new
  // repertoire before the device's messages are dealt with.
  const created = controller.createRepertoire('Other', WHITE);
  await phone.settle();
  await created;
  const [first, second] = repertoiresOf(phone) as [Repertoire, Repertoire];
  const add = (repertoire: Repertoire) =>
    void controller.addMove(Move.createFromLalg('e2e4', BoardState.INITIAL_FEN), repertoire);
  const answer = () => {
    const [move] = first.collectMoves() as [RepertoireMoveNode];
    first.updateLearnedMove(move.move, true, false, phone.data.changes).catch(() => {});
    return nameOf(move);
  };
  add(first);
  // The service must know e4 before the connection is cut, so that just the steps of the calling
  // test happen offline.
  await phone.settle();
  phone.cut();
  return { service, phone, controller, first, second, add, answer };
}

test('a move that comes back after its repertoire was deleted is new, also after a start of the app', async () => {
  const { phone, controller, first, second, add, answer } = await beginWithTwo();
  // The answer belongs to the move in the first repertoire and has to go with it. If it stayed in
  // the device's store, the start below would merge it into the e4 of the second repertoire, and
  // `totalSeen` would be 1 instead of 0.
  answer();
  controller.deleteRepertoire(first);
  add(second);
  phone.start();
  await phone.settle();
  const moves = repertoiresOf(phone).flatMap((repertoire) => repertoire.collectMoves());
  expect(moves.map(({ lalg, ld }) => [lalg, ld.totalSeen])).toEqual([['e2e4', 0]]);
});

test('an answer is stored at once, also if another repertoire got the move and was deleted without a connection', async () => {
  const { service, phone, controller, second, add, answer } = await beginWithTwo();
  add(second);
  controller.deleteRepertoire(second);
  // This timer is real, so callbacks that the deletion has left pending run before the move is
  // answered.
  await new Promise((done) => setTimeout(done));
  const move = answer();
  await phone.settle();
  expect(service.answersTo(move)).toEqual([Date.now()]);
});

test('a promotion and a reset hold, also when they come after an import that waits for other moves', async () => {
  const [phone] = (await begin(['phone'], new TestService())) as [TestDevice];
  const [repertoire] = repertoiresOf(phone) as [Repertoire];
  const { controller, data } = phone;
  controller.setCurrentRepertoire(repertoire);
  void controller.importPGNIntoCurrentRepertoire('1. e4 (1. d4 d5) e5 *', 0, 0);
  await phone.settle();
  const [asked] = repertoire.collectMoves() as [RepertoireMoveNode];
  // Gives the reset below something to undo. The clock moves on before the reset, so that it is
  // later than this answer.
  repertoire.updateLearnedMove(asked.move, true, false, data.changes).catch(() => {});
  await phone.settle();
  const add = Move.createFromLalg('c2c4', BoardState.INITIAL_FEN);
  // Nothing settles from here to the reset, so the new move, the import, both promotions and the
  // reset are all pending together.
  void controller.addMove(add);
  void controller.importPGNIntoCurrentRepertoire('1. c4 (1. g3) e5 *', 0, 0);
  vi.setSystemTime(Date.now() + MINUTE);
  for (let i = 0; i < 2; i++)
    controller.promoteOpeningTreeBranch(controller.getOpeningTreeNodeFromPosition(add.toAfterMoveFen()));
  repertoire.resetScheduling(undefined, data.changes).catch(() => {});
  // Taken before `settle()`: what the device shows while its changes wait must be what it loads in
  // the end. The check for c4 makes sure that the comparison doesn't pass merely because the move
  // is missing on both sides.
  const shown = contents(phone);
  expect(shown.join()).toContain('c2c4,');
  await phone.settle();
  phone.start();
  await phone.settle();
  expect(contents(phone)).toEqual(shown);
});

test('a promotion that arrives again leaves moves that were imported since behind the others', async () => {
  const [phone] = (await begin(['phone'], new TestService())) as [TestDevice];
  const { controller } = phone;
  void controller.importPGNIntoCurrentRepertoire('1. e4 e5 *', 0, 0);
  await phone.settle();
  const created = controller.createRepertoire('Other', WHITE);
  await phone.settle();
  await created;
  void controller.importPGNIntoCurrentRepertoire('1. d4 (1. c4 e5) d5 *', 0, 0);
  await phone.settle();
  const c4 = Move.createFromLalg('c2c4', BoardState.INITIAL_FEN);
  controller.promoteOpeningTreeBranch(controller.getOpeningTreeNodeFromPosition(c4.toAfterMoveFen()));
  void controller.importPGNIntoCurrentRepertoire('1. e4 e5 *', 0, 0);
  const shown = contents(phone);
  // The service gets every request, but the phone learns of no reply. It therefore has to send
  // them again after its start, and the promotion arrives a second time, now after the import of
  // e4.
  while (await phone.request()); // the replies get lost
  phone.cut();
  await phone.settle();
  phone.start();
  await phone.settle();
  expect(contents(phone)).toEqual(shown);
});

test('an import keeps its order and what it switches off, also when another device has renamed the repertoire', async () => {
  const [phone, tablet] = (await begin(['phone', 'tablet'], new TestService())) as [TestDevice, TestDevice];
  tablet.start();
  await tablet.settle();
  const { repertoireId } = repertoiresOf(phone)[0] as Repertoire;
  // Only the phone renames. The tablet started before that, so it imports under the old name.
  void phone.data.changes.send('ot-rename-repertoire', { repertoireId, newName: 'New' });
  await phone.settle();
  void tablet.controller.importPGNIntoCurrentRepertoire('1. e4 (1. d4 d5) (1. c4 e5) e5 *', 0, 1);
  await tablet.settle();
  // The name at the start of each line is cut off, as the tablet may show the old one before its
  // start and the new one after it.
  const moves = () => contents(tablet).map((line) => line.replace(/^(White|New) /, ''));
  const shown = moves();
  tablet.start();
  await tablet.settle();
  expect(moves()).toEqual(shown);
});

test('an import brings back what another device has deleted only if its games have it, with what was learnt', async () => {
  const service = new TestService();
  const [phone, tablet] = (await begin(['phone', 'tablet'], service)) as [TestDevice, TestDevice];
  const [repertoire] = repertoiresOf(phone) as [Repertoire];
  phone.controller.setCurrentRepertoire(repertoire);
  void phone.controller.importPGNIntoCurrentRepertoire('1. e4 (1. d4 d5) (1. c4) e5 *', 0, 0);
  await phone.settle();
  for (const move of repertoire.collectMoves()) {
    repertoire.updateLearnedMove(move.move, true, false, phone.data.changes).catch(() => {});
  }
  await phone.settle();
  tablet.start();
  await tablet.settle();
  for (const san of ['e4', 'd4']) {
    const [move] = repertoiresOf(tablet)[0]?.collectMoves(null, ({ move }) => move.toSAN() === san) ?? [];
    tablet.controller.removeOpeningTreeBranch(tablet.controller.getOpeningTreeNodeFromPosition(move?.toKey ?? ''));
  }
  await tablet.settle();
  // The games have e4 but not d4, so only e4 comes back, with its one answer and behind c4, which
  // was never deleted. c5 is new and has none. The old replies e5 and d5 stay away with their
  // branches.
  void phone.controller.importPGNIntoCurrentRepertoire('1. e4 c5 *', 0, 0);
  await phone.settle();
  phone.start();
  await phone.settle();
  const learnt = repertoiresOf(phone)[0]
    ?.collectMoves()
    .map(({ move, ld }) => [move.toSAN(), ld.totalSeen]);
  expect(learnt).toEqual([
    ['c4', 1],
    ['e4', 1],
    ['c5', 0],
  ]);
});

test('what one device resets, another that was open does not bring back; a wrong answer there counts by any clock', async () => {
  const service = new TestService();
  const [phone, tablet] = (await begin(['phone', 'tablet'], service)) as [TestDevice, TestDevice];
  void phone.controller.addMove(Move.createFromLalg('e2e4', BoardState.INITIAL_FEN), repertoiresOf(phone)[0]);
  await phone.settle();
  // Looks the move up at each call, so that no objects from before a start are used.
  const first = (device: TestDevice) => {
    const [repertoire] = repertoiresOf(device) as [Repertoire];
    const [{ move, ld }] = repertoire.collectMoves() as [RepertoireMoveNode];
    return { repertoire, move, ld };
  };
  const answer = async (device: TestDevice, correct: boolean) => {
    const { repertoire, move } = first(device);
    repertoire.updateLearnedMove(move, correct, false, device.data.changes).catch(() => {});
    await device.settle();
  };
  // Starts the phone again, so the result is what it loads and not what it had in memory.
  const known = async () => {
    phone.start();
    await phone.settle();
    return first(phone).ld;
  };
  await answer(phone, true);
  tablet.start();
  await tablet.settle();
  vi.setSystemTime(Date.now() + MINUTE);
  repertoiresOf(phone)[0]
    ?.resetScheduling(undefined, phone.data.changes)
    .catch(() => {});
  await phone.settle();
  vi.setSystemTime(Date.now() + MINUTE);
  // The tablet started before the reset and still holds the first answer. A history of 1 shows
  // that just its new answer counts, and that the old one didn't return with it.
  await answer(tablet, true);
  expect((await known()).getHistoryLength()).toBe(1);
  const now = Date.now();
  // The phone answers right with a clock five hours ahead, then the tablet answers wrong at `now +
  // MINUTE`. By time alone the right answer would be the last one. The wrong one must count all
  // the same, and the move must be due before `now + 2 * MINUTE`.
  vi.setSystemTime(now + 5 * HOUR);
  await answer(phone, true);
  vi.setSystemTime(now + MINUTE);
  await answer(tablet, false);
  const ld = await known();
  expect([ld.wasPreviousWrong(), ld.scheduledTime < now + 2 * MINUTE]).toEqual([true, true]);
});

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BoardState } from '../../chess/board-state.ts';
import { Move } from '../../chess/move.ts';
import { BLACK, WHITE } from '../../chess/piece.ts';
import { type Dice, oneOf, seeded } from '../../chess/test-games.ts';
import { UnsentValue } from '../../foundation/storage/unsent-value.ts';
import { DAY, HOUR, MINUTE } from '../../foundation/time/units.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import type { RepertoireMoveNode } from '../model/move-node.ts';
import type { Repertoire } from '../model/repertoire.ts';
import { findBranch } from './branch-removal.ts';
import { nameOf } from './move-references.ts';
import { TestDevice, TestService } from './test-device.ts';

/** The times of all answers by the names of the moves, and the moves that were deleted or reset: their answers may go. */
interface Memory {
  answers: Map<string, number[]>;
  dropped: Set<string>;
  /** A repertoire was deleted, perhaps with moves that another device had just added. */
  hasLostRepertoire: boolean;
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 0, 1) });
  vi.spyOn(DialogElement, 'showConfirm').mockImplementation((_, __, confirm) => confirm() as never);
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  DialogElement.closeAllOpen();
  document.body.replaceChildren();
  localStorage.clear();
});

const repertoiresOf = ({ data }: TestDevice) => data.getCurrentRepertoireContainer()?.getAllRepertoires() ?? [];

/** All that a device shows of the repertoires. */
function contents(device: TestDevice): string[] {
  return repertoiresOf(device)
    .flatMap((repertoire) => {
      const lines = repertoire.collectMoves().map((move) => {
        const { nags = [] } = move.move;
        const answers = (move.ourMove() ? move.ld.history : []).map(({ t, c }) => `${t}${c ? '+' : '-'}`);
        return [repertoire.name, nameOf(move), move.enabledForRepertoire(repertoire), nags, answers].join(' ');
      });
      const orders = repertoire.getPositionsAsArray().flatMap((position) => {
        const moves = position.getOrderedMovesForRepertoire(repertoire).filter((move) => !move.isLineEnd);
        return moves.length > 1 ? `${repertoire.name} ${moves.map(nameOf)}` : [];
      });
      return [`${repertoire.name} ${[...repertoire.shortcutNames.keys()].sort()}`, ...orders, ...lines.sort()];
    })
    .sort();
}

function anyMove(repertoire: Repertoire, dice: Dice): RepertoireMoveNode | undefined {
  const moves = repertoire.collectMoves();
  return moves.length > 0 ? oneOf(moves, dice) : undefined;
}

/** Something that a user does on a device, by chance. */
function act(device: TestDevice, dice: Dice, memory: Memory): void {
  const { controller, data } = device;
  const repertoires = repertoiresOf(device);
  if (repertoires.length === 0) return;
  const repertoire = oneOf(repertoires, dice);
  if (controller.getCurrentRepertoire() !== repertoire) controller.setCurrentRepertoire(repertoire);
  const drop = (moves: readonly RepertoireMoveNode[]) => {
    for (const gone of moves) memory.dropped.add(nameOf(gone));
  };
  const move = anyMove(repertoire, dice);
  const node = (move && controller.getOpeningTreeNodeFromPosition(move.toKey)) ?? null;

  const add = () => {
    const fen = move ? `${dice(3) ? move.toKey : move.fromKey} 0 1` : BoardState.INITIAL_FEN;
    const legal = new BoardState(fen).getCandidateMoves();
    const lalg = legal[dice(Math.min(legal.length, 4))]?.toLALG();
    if (lalg) controller.addMove(Move.createFromLalg(lalg, fen)).catch(() => {});
  };
  const answer = () => {
    const asked = repertoire.collectMoves(null, ({ mover }) => mover === repertoire.ourColour);
    if (asked.length === 0) return;
    const chosen = oneOf(asked, dice);
    const name = nameOf(chosen);
    repertoire.updateLearnedMove(chosen.move, dice(3) > 0, false, data.changes).catch(() => {});
    memory.answers.set(name, [...(memory.answers.get(name) ?? []), Date.now()]);
  };
  const importGames = () => {
    const games = ['1. e4 e5 (1... c5 2. Nf3) 2. Nf3 Nc6 3. Bb5 *', '1. d4 d5 2. c4 $1 e6 *', '1. Nf3 d5 2. d4 Nf6 *'];
    void controller.importPGNIntoCurrentRepertoire(oneOf(games, dice), 0, 0);
  };
  const annotate = () => {
    if (!move) return;
    move.move.nags = [1 + dice(6)];
    controller.updateNags(move, move.move.nags);
  };
  const remove = () => {
    if (!node?.moveNode || dice(3) > 0) return;
    drop(findBranch(repertoire, node.moveNode).moves);
    controller.removeOpeningTreeBranch(node);
  };
  const reset = () => {
    if (!node || dice(3) > 0) return;
    drop(repertoire.collectMoves(node));
    repertoire.resetScheduling(node, data.changes).catch(() => {});
  };
  const replaceRepertoire = () => {
    if (dice(10) > 0) return;
    drop(repertoire.collectMoves());
    memory.hasLostRepertoire = true;
    controller.deleteRepertoire(repertoire);
    controller.createRepertoire(repertoire.name, repertoire.ourColour).catch(() => {});
  };
  const deeds = [
    ...[add, add, add, add, add, add, answer, answer, answer, answer, answer, answer, importGames, annotate, remove],
    ...[reset, replaceRepertoire],
    () => controller.disableOpeningTreeBranch(node),
    () => controller.enableOpeningTreeBranch(node),
    () => node && controller.promoteOpeningTreeBranch(node),
    () => move && controller.addShortcut(`S${dice(1000)}`, move.toKey),
  ];
  oneOf(deeds, dice)();
}

/** Lets chance rule over the user, his devices and their lines. */
async function live(devices: TestDevice[], dice: Dice, steps: number): Promise<Memory> {
  const memory: Memory = { answers: new Map(), dropped: new Set(), hasLostRepertoire: false };
  for (let step = 0; step < steps; step++) {
    vi.setSystemTime(Date.now() + MINUTE);
    const device = oneOf(devices, dice);
    const kind = dice(24);
    if (kind < 10) act(device, dice, memory);
    else if (kind < 16) await device.request();
    else if (kind < 20) device.reply();
    else if (kind === 20) device.cut();
    else if (kind < 23) device.connect();
    else device.start();
    await new Promise((done) => setTimeout(done));
  }
  for (const device of devices) await device.settle();
  return memory;
}

async function begin(names: string[], service: TestService): Promise<TestDevice[]> {
  const devices = names.map((name) => new TestDevice(name, service));
  const [first] = devices as [TestDevice];
  await first.settle();
  for (const colour of [WHITE, BLACK] as const) {
    const created = first.controller.createRepertoire(colour === WHITE ? 'White' : 'Black', colour);
    await first.settle();
    await created;
  }
  return devices;
}

test.each([
  ...[1, 2, 3, 4].map((seed) => ({ names: ['phone', 'tablet'], seed })),
  ...[3, 15].map((seed) => ({ names: ['phone', 'phone'], seed })), // two tabs of one device
])(
  'two devices or tabs agree in the end, whatever happens, and no answer is missing ($names $seed)',
  async ({ names, seed }) => {
    const service = new TestService();
    const devices = await begin(names, service);
    const { answers, dropped, hasLostRepertoire } = await live(devices, seeded(seed), 200);
    for (const device of devices) {
      device.start();
      await device.settle();
    }
    const [phone, tablet] = devices.map(contents);
    expect(phone).toEqual(tablet);
    for (const [name, times] of hasLostRepertoire ? [] : answers) {
      if (!dropped.has(name)) expect(service.answersTo(name), name).toEqual(times);
    }
  },
);

test.each([5, 6])('what a device shows is stored, whatever happens to its line (%i)', async (seed) => {
  const [phone] = (await begin(['phone'], new TestService({ replacesLearning: true }))) as [TestDevice];
  await live([phone], seeded(seed), 200);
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
  tablet.start();
  await tablet.settle();
  const times: number[] = [];
  for (const device of [phone, tablet]) {
    const [repertoire] = repertoiresOf(device) as [Repertoire];
    const [move] = repertoire.collectMoves() as [RepertoireMoveNode];
    times.push(Date.now());
    repertoire.updateLearnedMove(move.move, true, false, device.data.changes).catch(() => {});
    vi.setSystemTime(Date.now() + MINUTE);
    if (device === phone) phone.close();
  }
  await tablet.settle();
  phone.start();
  await phone.settle();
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
  const ld = { history: [{ c: true, t: now }], firstAdded: now, totalSeen: 1, scheduledTime: now + DAY };
  new UnsentValue('ot-unsaved-learning', 'phone').write({ moves: { [nameOf(move)]: { ld } }, reviews: {} });
  phone.start();
  await phone.settle();
  expect(service.answersTo(nameOf(move))).toEqual([now]);
});

test('a promotion and a reset hold, also when they come after an import that waits for other moves', async () => {
  const [phone] = (await begin(['phone'], new TestService())) as [TestDevice];
  const [repertoire] = repertoiresOf(phone) as [Repertoire];
  const { controller, data } = phone;
  controller.setCurrentRepertoire(repertoire);
  void controller.importPGNIntoCurrentRepertoire('1. e4 (1. d4 d5) e5 *', 0, 0);
  await phone.settle();
  const [asked] = repertoire.collectMoves() as [RepertoireMoveNode];
  repertoire.updateLearnedMove(asked.move, true, false, data.changes).catch(() => {});
  await phone.settle();
  const add = Move.createFromLalg('c2c4', BoardState.INITIAL_FEN);
  void controller.addMove(add);
  void controller.importPGNIntoCurrentRepertoire('1. c4 (1. g3) e5 *', 0, 0);
  vi.setSystemTime(Date.now() + MINUTE);
  for (let i = 0; i < 2; i++)
    controller.promoteOpeningTreeBranch(controller.getOpeningTreeNodeFromPosition(add.toAfterMoveFen()));
  repertoire.resetScheduling(undefined, data.changes).catch(() => {});
  const shown = contents(phone);
  expect(shown.join()).toContain('c2c4,');
  await phone.settle();
  phone.start();
  await phone.settle();
  expect(contents(phone)).toEqual(shown);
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
  await answer(tablet, true);
  expect((await known()).getHistoryLength()).toBe(1);
  const now = Date.now();
  vi.setSystemTime(now + 5 * HOUR);
  await answer(phone, true);
  vi.setSystemTime(now + MINUTE);
  await answer(tablet, false);
  const ld = await known();
  expect([ld.wasPreviousWrong(), ld.scheduledTime < now + 2 * MINUTE]).toEqual([true, true]);
});

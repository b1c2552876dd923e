/*
 * Simulates a user who works by chance on several devices that share one service. `begin` opens
 * the devices and creates two repertoires, `live` then mixes edits, answers, deliveries and broken
 * connections, and `contents` turns a device's state into lines that can be compared. `Memory`
 * records along the way which answers were given and which moves may have lost theirs. The choices
 * made here come from `dice`, so they depend on its rolls alone and on the state they meet.
 */
import { vi } from 'vitest';
import { BoardState } from '../../chess/board-state.ts';
import { Move } from '../../chess/move.ts';
import { BLACK, WHITE } from '../../chess/piece.ts';
import { type Dice, oneOf } from '../../chess/test-games.ts';
import { MINUTE } from '../../foundation/time/units.ts';
import type { RepertoireMoveNode } from '../model/move-node.ts';
import type { Repertoire } from '../model/repertoire.ts';
import { findBranch } from './branch-removal.ts';
import { nameOf } from './move-references.ts';
import { TestDevice, type TestService } from './test-device.ts';

/** The times of all answers by the names of the moves, and the moves that were deleted or reset: their answers may go. */
export interface Memory {
  /**
   * The keys come from `nameOf`, not from the service's ids, because a move has no id until the
   * service has replied.
   */
  answers: Map<string, number[]>;
  dropped: Set<string>;
  /** A repertoire was deleted, perhaps with moves that another device had just added. */
  hasLostRepertoire: boolean;
  /** What has happened, for the message of a failure. */
  log: string[];
}

/**
 * Empty while a device has no container yet, in which case `act` does nothing.
 */
export const repertoiresOf = ({ data }: TestDevice) => data.getCurrentRepertoireContainer()?.getAllRepertoires() ?? [];

/** All that a device shows of the repertoires. */
export function contents(device: TestDevice): string[] {
  // Repertoires and moves are sorted, so devices that hold the same things in a different sequence
  // give equal lists.
  return repertoiresOf(device)
    .flatMap((repertoire) => {
      const lines = repertoire.collectMoves().map((move) => {
        const { nags = [] } = move.move;
        // An answer is its time and a sign: `t` 5 with a true `c` gives "5+". Moves of the other
        // side get an empty list.
        const answers = (move.ourMove() ? move.ld.history : []).map(({ t, c }) => `${t}${c ? '+' : '-'}`);
        return [repertoire.name, nameOf(move), move.enabledForRepertoire(repertoire), nags, answers].join(' ');
      });
      // Here the sequence of the moves is kept, because it is what the user sees and can promote.
      // A position with a single move has no order to compare.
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
export type Deed = (device: TestDevice, dice: Dice, memory: Memory) => void;

/** An edit of a repertoire or an answer to one of its moves. */
export const act: Deed = (device, dice, memory) => {
  const { controller, data } = device;
  const repertoires = repertoiresOf(device);
  if (repertoires.length === 0) return;
  const repertoire = oneOf(repertoires, dice);
  // The controller's edits, such as an import, go to the current repertoire, so it has to be the
  // one chosen here.
  if (controller.getCurrentRepertoire() !== repertoire) controller.setCurrentRepertoire(repertoire);
  // Has to be called before the removal or reset itself, while the repertoire can still list the
  // moves.
  const drop = (moves: readonly RepertoireMoveNode[]) => {
    for (const gone of moves) memory.dropped.add(nameOf(gone));
  };
  const move = anyMove(repertoire, dice);
  const node = (move && controller.getOpeningTreeNodeFromPosition(move.toKey)) ?? null;

  const add = () => {
    // A roll of 1 or 2 continues after the move, and 0 adds an alternative to it. Keys lack the
    // two move counters of a FEN, so these are appended.
    const fen = move ? `${dice(3) ? move.toKey : move.fromKey} 0 1` : BoardState.INITIAL_FEN;
    const legal = new BoardState(fen).getCandidateMoves();
    // Taking one of the first four candidates at most makes it likely that two devices add the
    // same move. Where there is none, nothing is added.
    const lalg = legal[dice(Math.min(legal.length, 4))]?.toLALG();
    // A rejection is swallowed, since an unhandled one would fail the test run.
    if (lalg) controller.addMove(Move.createFromLalg(lalg, fen)).catch(() => {});
  };
  const answer = () => {
    // Only moves of the repertoire's own side are asked.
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
    // Two of three rolls do nothing, so that repertoires grow faster than they are emptied.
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
    // The same name and colour come back, so later deeds still find a repertoire for each side.
    controller.createRepertoire(repertoire.name, repertoire.ourColour).catch(() => {});
  };
  const disable = () => controller.disableOpeningTreeBranch(node);
  const enable = () => controller.enableOpeningTreeBranch(node);
  const promote = () => node && controller.promoteOpeningTreeBranch(node);
  const addShortcut = () => move && controller.addShortcut(`S${dice(1000)}`, move.toKey);
  // Repetition sets the odds: adding and answering have 6 of 21 entries each, the other deeds one
  // each.
  const deeds = [
    ...[add, add, add, add, add, add, answer, answer, answer, answer, answer, answer, importGames, annotate, remove],
    ...[reset, replaceRepertoire, disable, enable, promote, addShortcut],
  ];
  const deed = oneOf(deeds, dice);
  const { count } = data.changes;
  deed();
  // A deed that chose to do nothing leaves the count as it was and isn't logged.
  if (data.changes.count > count)
    memory.log.push(`${repertoire.name}: ${deed.name}, at ${move ? nameOf(move) : 'the start'}`);
};

/** Lets chance rule over the user, their devices and the connections. Adds what happens to `log`. */
export async function live(
  devices: TestDevice[],
  dice: Dice,
  steps: number,
  { deed = act, log = [] as string[] } = {},
): Promise<Memory> {
  // `log` can be the caller's own array, which then keeps the events even if a step throws.
  const memory: Memory = { answers: new Map(), dropped: new Set(), hasLostRepertoire: false, log };
  for (let step = 0; step < steps; step++) {
    // Each step is a minute later, and `act` answers at most once in a step, so no two answers
    // share a time.
    vi.setSystemTime(Date.now() + MINUTE);
    const device = oneOf(devices, dice);
    // Of 24 rolls, 10 are deeds, 6 deliver a request, 4 a reply, 1 cuts the line, 2 connect and 1
    // restarts. Requests and replies thus pile up and can be lost in a cut.
    const kind = dice(24);
    if (kind < 10) deed(device, dice, memory);
    else if (kind < 16) await device.request();
    else if (kind < 20) device.reply();
    else if (kind === 20) device.cut();
    else if (kind < 23) device.connect();
    else device.start();
    if (kind === 20 || kind === 23) memory.log.push(kind === 20 ? 'The connection is cut' : 'The app starts again');
    // Lets waiting promise callbacks run before the next step.
    await new Promise((done) => setTimeout(done));
  }
  return memory;
}

/** Opens devices. On the first, the user creates a repertoire for each side. */
export async function begin(names: string[], service: TestService): Promise<TestDevice[]> {
  const devices = names.map((name) => new TestDevice(name, service));
  // Only this device's line is served here; what the others send waits until it is delivered
  // later.
  const [first] = devices as [TestDevice];
  await first.settle();
  for (const colour of [WHITE, BLACK] as const) {
    // The promise is awaited after `settle`, because that delivers the request and its reply.
    // Awaiting it first could wait forever.
    const created = first.controller.createRepertoire(colour === WHITE ? 'White' : 'Black', colour);
    await first.settle();
    await created;
  }
  return devices;
}

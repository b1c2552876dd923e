/*
 * Runs pairs of the trainer's activities: the first one begins and does some work, then the second
 * begins, and nothing of the first may move the board any more. Each task in the table tells how
 * to begin it, how the user and the engine go on, and how many messages with answers or new moves
 * that causes. The test itself plays the engine: it finds the searches among the messages sent to
 * the scripted server and answers them by their id. Answers to the first task's searches are also
 * delivered late, after the second task has begun.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { allNodes } from '../../chess/move-list-search.ts';
import type { FabMenu } from '../../ui/menus/fab-menu.ts';
import { containerRecord } from '../model/test-repertoire.ts';
import type { OpeningTreeUI } from '../trees/opening-tree-ui.ts';
import { main, Trainer } from './test-trainer.ts';

interface Task {
  begin(trainer: Trainer): unknown;
  /** Does what the user and the engine do next, and expects the result. */
  use?(trainer: Trainer): Promise<void>;
  /** How many answers and new moves the service gets. */
  changes?: number;
}

interface Search {
  cmd: string;
  id: number;
  fen: string;
}

/**
 * The same five moves as in the record that the test opens, but as pairs of squares, which the
 * board's taps need. The training picks its move by index: with 2 moves on the board, LINE[2] is
 * g1f3.
 */
const LINE = ['e2e4', 'e7e5', 'g1f3', 'b8c6', 'f1b5'];
const AUTOPLAY_MS = 20;

const listOf = ({ board }: Trainer) => board.moveList as NonNullable<typeof board.moveList>;

/** How many moves led to the position on the board. */
function ply(trainer: Trainer): number {
  const { moveList } = listOf(trainer);
  // The current entry is the one after the last move played, so its predecessor led to the
  // position. At the start there is none, and the count is 0.
  const last = moveList.getCurrentMove().prev;
  return last ? moveList.getPathToMove(last).length : 0;
}

const anyMove = ({ board }: Trainer) => board.getBoardState().getCandidateMoves()[0]?.toLALG() ?? '';

/**
 * Keeps the order of sending, so the last entry is the newest search. Each call builds a new
 * array, which later searches don't change.
 */
const searches = ({ server }: Trainer) =>
  (server.messages as unknown as Search[]).filter(({ cmd }) => cmd === 'bestmove');

function answer({ server }: Trainer, { id }: Search, lalg: string): void {
  // A search ends with its "bestmove" line; the "info" line before it carries the score of 20 that
  // the analysis task expects to find on the move.
  for (const line of [`info depth 9 multipv 1 score cp 20 pv ${lalg}`, `bestmove ${lalg}`]) {
    server.tell('engine-line', { id, line });
  }
}

/** Lets the engine move on the board as soon as it has been asked to. */
async function engineMoves(trainer: Trainer): Promise<void> {
  // Without this wait, the answer could go to an older search, made for a position that is no
  // longer on the board.
  await expect.poll(() => searches(trainer).at(-1)?.fen).toBe(trainer.board.toFen());
  answer(trainer, searches(trainer).at(-1) as Search, anyMove(trainer));
}

function tapInEngineView(trainer: Trainer, button: string): void {
  main.querySelector<FabMenu>('.ov-opening-actions-menu')?.fire('menuSelected', { cmd: 'showEngine' });
  trainer.tap(`.ov-eng-${button}`);
}

const tasks: Record<string, Task> = {
  'a training': {
    begin: (trainer) => trainer.tap('.ov-start-training'),
    async use(trainer) {
      const before = ply(trainer);
      trainer.play(LINE[before] as string);
      // One move of the user and one reply of the trainer, so 0 becomes 2. The reply comes with a
      // delay and must be polled for.
      await expect.poll(() => ply(trainer)).toBe(before + 2);
    },
    changes: 1,
  },
  'a game against the computer': {
    begin: (trainer) => tapInEngineView(trainer, 'play-vs-computer'),
    async use(trainer) {
      const before = ply(trainer);
      trainer.play(anyMove(trainer));
      await engineMoves(trainer);
      expect(ply(trainer)).toBe(before + 2);
    },
  },
  'a game of the computer against itself': {
    begin: (trainer) => tapInEngineView(trainer, 'comp-vs-comp'),
    async use(trainer) {
      const before = ply(trainer);
      // One call for each side. The second waits until the engine has been asked about the
      // position that the first move led to.
      await engineMoves(trainer);
      await engineMoves(trainer);
      expect(ply(trainer)).toBe(before + 2);
    },
  },
  'the analysis of the game': {
    async begin(trainer) {
      tapInEngineView(trainer, 'annotate-button');
      await page.getByRole('button', { name: 'Start', exact: true }).click();
      await expect.poll(() => document.querySelector('ov-dialog')).toBeNull(); // until then, it takes all taps
    },
    async use(trainer) {
      // The order in which the analysis takes the positions is left open: the move that belongs to
      // a search is found by comparing positions.
      const moves = [...allNodes(listOf(trainer).moveList.getFirstMove())];
      for (let judged = 0; judged < 2; judged++) {
        const search = searches(trainer).at(-1);
        const move = moves.find((node) => node.toFen() === search?.fen);
        answer(trainer, search as Search, move?.toLALG() ?? '');
        expect(move?.eval).toMatchObject({ score: 20 });
      }
    },
  },
  autoplay: {
    begin(trainer) {
      listOf(trainer).changeAutoplaySpeed(AUTOPLAY_MS);
      listOf(trainer).toggleAutoPlay();
    },
  },
  'another line': {
    begin() {
      const tree = main.querySelector('opening-tree') as OpeningTreeUI;
      tree.fire('openingMoveSelected', { node: tree.getRoot()?.children[0] as never });
    },
    async use(trainer) {
      expect(ply(trainer)).toBe(1);
      trainer.play(anyMove(trainer));
      expect(ply(trainer)).toBe(2);
    },
    changes: 1,
  },
};

/**
 * A task without "use" can't show that it works, so autoplay comes only first. Choosing another
 * line is done at once and leaves nothing to end, so it comes only second. That makes 5 times 5
 * pairs, less the 4 of a task with itself: 21.
 */
const pairs = Object.keys(tasks).flatMap((first) =>
  Object.keys(tasks).flatMap((second) =>
    first !== second && first !== 'another line' && tasks[second]?.use ? [[first, second]] : [],
  ),
);

test.each(pairs)('%s ends when the user begins %s', async (first, second) => {
  const trainer = await Trainer.open(containerRecord({ lines: ['e4 e5 Nf3 Nc6 Bb5'] }));
  const [last, next] = [tasks[first as string], tasks[second as string]];
  // Fills the move list and returns to its start, so that autoplay has moves ahead of it and the
  // analysis has moves to judge.
  trainer.play(...LINE);
  listOf(trainer).jumpToBeginning();
  await last?.begin(trainer);
  await last?.use?.(trainer);
  const changes = () => trainer.answers.length + trainer.server.sent('ot-add-move').length;
  // Counted only now, so that what the first task has sent doesn't weigh on the second.
  const before = changes();
  // Must be read before the next task begins, or that task's own searches would be answered here
  // too.
  const pending = searches(trainer);
  await next?.begin(trainer);
  // Read after the beginning, because a task may set up another position when it starts.
  const fen = trainer.board.toFen();
  for (const search of pending) answer(trainer, search, anyMove(trainer));
  // 60 ms, enough for three steps of an autoplay that still runs.
  await new Promise((passed) => setTimeout(passed, 3 * AUTOPLAY_MS));
  expect(trainer.board.toFen()).toBe(fen);
  await next?.use?.(trainer);
  expect(changes() - before).toBe(next?.changes ?? 0);
});

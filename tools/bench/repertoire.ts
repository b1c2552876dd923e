// A repertoire of 20,000 positions, with the processor and the line slowed. Measures the time from the tap on "Opening
// training" until the board shows the first move, and from an answer until it is on the board.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { build } from 'vite';
import type { UserRepertoires } from '../../service/openings/repertoires.ts';
import { BoardState } from '../../src/chess/board-state.ts';
import { BarePage } from '../bare-page.ts';
import { spread, withService } from '../bench-app.ts';
import { keepForDemo, storedRepertoire } from '../large-repertoire.ts';
import { slowLine } from '../slow-line.ts';

const POSITIONS = 20_000;
const STARTS = 5;
const ANSWERS = 20;
const SLOWDOWN = 4;
const MBIT_PER_SECOND = 5;
const GOAL = { start: 2000, answer: 50 };
const BOARD = `document.querySelector('.ov-ot-chess-board')`;
/** Longer than the trainer takes for a move. */
const REST_MS = 700;

/** Runs in the page: measures the ms from the end of the next touch until a frame is painted in which `isDone()`. */
function timeTouch(isDone: () => unknown): void {
  const time = new Promise<number>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    const look = (released: number) =>
      requestAnimationFrame(() => (isDone() ? port2.postMessage(released) : look(released)));
    // A message sent from a frame's callback arrives when that frame has been painted.
    port1.onmessage = ({ data: released }) => resolve(performance.now() - released);
    addEventListener('pointerup', ({ timeStamp }) => look(timeStamp), { once: true, capture: true });
  });
  Object.assign(window, { time });
}

/** Taps an element. Resolves with the ms until an expression is true, and the page shows it. */
async function timeTap(page: BarePage, selector: string, isDone: string): Promise<number> {
  await page.evaluate(`(${timeTouch})(() => ${isDone})`);
  await page.tap(selector);
  return page.evaluate<number>('time');
}

async function openTrainer(page: BarePage, url: string): Promise<number> {
  await page.open(url);
  await page.waitFor(`document.body?.classList.contains('ov-mobile-view-home')`);
  await sleep(REST_MS); // the app loads in advance what a player may open
  const shown = `document.querySelector('opening-training-ui:not(.ov-hidden) .ov-board-arrow-type-ot-cand-move-first')`;
  return timeTap(page, '.ov-mobile-opening-training-launch', shown);
}

/** Waits until the trainer asks for a move. Resolves with the position. */
async function awaitQuestion(page: BarePage): Promise<string> {
  for (let before = ''; ; ) {
    const fen = await page.evaluate<string>(`${BOARD}.toFen()`);
    if (fen === before && fen.includes(' w ')) return fen;
    before = fen;
    await sleep(REST_MS);
  }
}

async function answer(page: BarePage, positions: UserRepertoires['positions']): Promise<number> {
  const fen = await awaitQuestion(page);
  const lalg = positions[BoardState.fenStripMoveClockEP(fen)]?.[0]?.lalg ?? '';
  const square = (name: string) => `.ov-ot-chess-board [data-square-id=${name}]`;
  await page.tap(square(lalg.slice(0, 2)));
  return timeTap(page, square(lalg.slice(2, 4)), `${BOARD}.toFen() !== '${fen}'`);
}

async function measure(page: BarePage, url: string, signIn: string, own: UserRepertoires): Promise<void> {
  const starts = [await openTrainer(page, signIn)];
  while (starts.length < STARTS) starts.push(await openTrainer(page, url));
  await page.tap('.ov-start-training');
  const answers: number[] = [];
  while (answers.length < ANSWERS) answers.push(await answer(page, own.positions));
  console.log(`a repertoire of ${POSITIONS} positions, the processor slowed ${SLOWDOWN} times, a line of ${MBIT_PER_SECOND} Mbit/s
opened:               ${spread(starts)}; the goal is ${GOAL.start} ms
answer on the board:  ${spread(answers)}; the goal is ${GOAL.answer} ms\n`);
}

const folder = mkdtempSync(join(tmpdir(), 'bench-repertoire-'));
try {
  const own = storedRepertoire(POSITIONS);
  await keepForDemo(folder, own);
  await build({ logLevel: 'warn' });
  await withService(async (url, signIn) => {
    const line = await slowLine(url, MBIT_PER_SECOND);
    const use = (page: BarePage) => measure(page, url, signIn, own);
    await BarePage.with(SLOWDOWN, use, line.argument).finally(line.close);
  }, folder);
} finally {
  rmSync(folder, { recursive: true });
}
